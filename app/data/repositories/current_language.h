#pragma once
#include "platform/state/provider.h"

// Tells the language of the interface at the moment of each call, "ko" or "en": the backend writes its texts in it.
// A repository that holds one needs no rebuilding when the user chooses another language.
using CurrentLanguage = std::function<QString()>;
CurrentLanguage currentLanguage(const Ref &ref);
