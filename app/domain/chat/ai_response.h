#pragma once
#include "platform/state/stored_name.h"

// How the assistant answers.
enum class AiResponseLanguage { ko, en, ja };
template <>
inline constexpr std::array storedNames<AiResponseLanguage>{"ko", "en", "ja"};

enum class AiResponseStyle { concise, detailed };
template <>
inline constexpr std::array storedNames<AiResponseStyle>{"concise", "detailed"};
