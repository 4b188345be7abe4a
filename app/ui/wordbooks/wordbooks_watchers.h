#pragma once
#include "app/ui/wordbooks/wordbook_add_words_view_model.h"
#include "app/ui/wordbooks/wordbook_create_view_model.h"
#include "app/ui/wordbooks/wordbook_detail_view_model.h"
#include "app/ui/wordbooks/wordbooks_list_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of wordbooks, for QML.

PROVIDER_WATCHER(WordbooksList, wordbooksListViewModelProvider);
PROVIDER_WATCHER(WordbookDetail, wordbookDetailViewModelProvider);
PROVIDER_WATCHER(WordbookCreation, wordbookCreateViewModelProvider);
PROVIDER_WATCHER(WordbookAddWords, wordbookAddWordsViewModelProvider);
PROVIDER_WATCHER(WordbookWordSelection, wordbookSelectionViewModelProvider);
