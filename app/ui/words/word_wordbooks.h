#pragma once
#include "api/wordbook.h"
#include "platform/state/provider.h"

// The wordbooks that hold a word, by the word's identifier. Who adds it to one or takes it out invalidates this.
extern const FutureProvider<WordbookListResponse, QString> wordWordbooksViewModelProvider;
