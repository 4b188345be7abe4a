#pragma once
#include "api/wordbook.h"
#include "platform/state/provider.h"

// The wordbooks that hold a word, by the word's identifier.
extern const FutureProvider<WordbookListResponse, QString> wordWordbooksViewModelProvider;
