#pragma once
#include "api/word.h"
#include "api/wordbook.h"
#include "platform/state/provider.h"
#include "platform/state/records.h"
#include "platform/state/reply.h"

// Words that are being learned and don't stand in a wordbook yet, to choose from.
struct WordbookAddWordsState
{
    Q_GADGET
    Q_PROPERTY(Records candidates READ candidateRecords)
    Q_PROPERTY(int selectedCount READ selectedCount)
    Q_PROPERTY(bool isSubmitting MEMBER isSubmitting)
    Records candidateRecords() const { return candidates(); }
    int selectedCount() const { return int(selectedIds.size()); }

public:
    QList<WordResponse> all;
    QString appliedQuery;
    QStringList selectedIds; // as they were chosen, also those that the search leaves out
    bool isSubmitting = false;

    QList<WordResponse> candidates() const; // what the search finds of them
    Q_INVOKABLE bool isSelected(const QString &wordId) const { return selectedIds.contains(wordId); }

    bool operator==(const WordbookAddWordsState &) const = default;
};

// Adds any number of words to one wordbook.
class WordbookAddWordsViewModel : public AsyncNotifier<WordbookAddWordsState>
{
    Q_OBJECT
public:
    explicit WordbookAddWordsViewModel(const QString &wordbookId) : m_wordbookId(wordbookId) {}
    Task<WordbookAddWordsState> build() override;

    Q_INVOKABLE void search(const QString &text);
    Q_INVOKABLE void toggleSelect(const QString &wordId);
    Task<int> addSelected(); // how many of them were new there
    Q_INVOKABLE Reply submit() { return addSelected(); }

private:
    const QString m_wordbookId;
};
extern const NotifierProvider<WordbookAddWordsViewModel, QString> wordbookAddWordsViewModelProvider;

// The user's wordbooks, and which of them hold a word.
struct AddToWordbookState
{
    Q_GADGET
    Q_PROPERTY(Records owned READ ownedRecords)
    Q_PROPERTY(QStringList memberOf MEMBER memberOf)
    Q_PROPERTY(QStringList busyIds MEMBER busyIds)
    Records ownedRecords() const { return owned; }

public:
    QList<WordbookResponse> owned;
    QStringList memberOf;
    QStringList busyIds; // on their way into the wordbook or out of it

    bool operator==(const AddToWordbookState &) const = default;
};

// Puts one word into wordbooks and takes it out, each at once.
class AddToWordbookViewModel : public AsyncNotifier<AddToWordbookState>
{
    Q_OBJECT
public:
    explicit AddToWordbookViewModel(const QString &wordId) : m_wordId(wordId) {}
    Task<AddToWordbookState> build() override;

    Task<> toggleMembership(QString wordbookId);
    Q_INVOKABLE Reply toggle(const QString &wordbookId);

private:
    const QString m_wordId;
};
extern const NotifierProvider<AddToWordbookViewModel, QString> addToWordbookViewModelProvider;
