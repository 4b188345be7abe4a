#pragma once
#include "app/data/game/game_dictionary_repository.h"

// What the backend's dictionary answers about the text of a game, checked against what it was asked. Whatever doesn't
// fit fails with an "invalidResponse".

bool isUuid(const QString &id);
// Whether an entry can be shown and saved.
bool isUsableEntry(const DictionaryResult &entry);
// Whether one of its forms is the term, in either kana.
bool isEntryOf(const QString &term, const DictionaryResult &entry);
bool isReadAs(const QString &reading, const DictionaryResult &entry);
bool isOfKind(const QString &partOfSpeech, const DictionaryResult &entry);

// The dictionary forms of the words in a text: those that may be looked up, each once, read as the first of them is.
QList<SegmentedTerm> termsInSegments(const QByteArray &reply);

struct ResolvedTerms
{
    DictionaryBatchResponse entries;
    QStringList failed;
    bool isLast = false; // the backend answers no more for now
};
ResolvedTerms readResolvedTerms(const QByteArray &reply, const QStringList &terms);
DictionaryBatchResponse readCachedTerms(const QByteArray &reply, const QStringList &terms);
