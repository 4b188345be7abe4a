#pragma once
#include "app/ui/wordbooks/add_to_wordbook_view_model.h"
#include "app/ui/wordbooks/wordbook_create_view_model.h"
#include "app/ui/wordbooks/wordbook_detail_view_model.h"
#include "app/ui/wordbooks/wordbooks_list_view_model.h"
#include "platform/state/provider_watcher.h"

// The providers of wordbooks, for QML.

class WordbooksList : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordbooksList() : ProviderWatcher(watching(wordbooksListViewModelProvider)) {}
};

class WordbookDetail : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordbookDetail() : ProviderWatcher(watching(wordbookDetailViewModelProvider)) {}
};

class WordbookCreation : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordbookCreation() : ProviderWatcher(watching(wordbookCreateViewModelProvider)) {}
};

class WordbookAddWords : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordbookAddWords() : ProviderWatcher(watching(wordbookAddWordsViewModelProvider)) {}
};

class WordbookWordSelection : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    WordbookWordSelection() : ProviderWatcher(watching(wordbookSelectionViewModelProvider)) {}
};

class AddToWordbook : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    AddToWordbook() : ProviderWatcher(watching(addToWordbookViewModelProvider)) {}
};
