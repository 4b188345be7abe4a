#pragma once
#include "app/domain/chat/chat_engine.h"

// Where the providers are offered a tool in another way than chat_tools.json describes it, whatever form of schema each
// of them wants.

QString offeredDescription(const ChatToolDef &tool);
// The level of a new word comes from the dictionary.
bool isOffered(const ChatToolDef &tool, std::string_view property);
// Whether its "limit" goes up to `longestOfferedList`.
bool offersLongLists(const ChatToolDef &tool);
inline constexpr int longestOfferedList = 100;
