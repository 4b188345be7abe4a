#pragma once
#include "app/data/game/game_dictionary_repository.h"
#include "app/domain/game/vocabulary.h"

// The words found in a text, as the list shows them, with what has become of each.
class FoundWords
{
public:
    void take(const GameTextLookup &lookup, AppLanguage language);
    void clear();      // what was saved, or is being saved, stays known
    void forgetUser(); // that, too

    const QList<GameVocabularyRow> &rows() const { return m_rows; }
    // Those, or rows of an earlier text, with what has become of them since.
    QList<GameVocabularyRow> marked(QList<GameVocabularyRow> rows) const;
    QList<DictionaryResult> inDictionary() const;
    void setRegistered(const QSet<QString> &ids); // of those `inDictionary()` that the user has
    void forgetBooks();                           // which words they hold
    int saves() const { return m_saves; }

    // Words of the last texts can be saved, too: the game may have gone on while the user made up their mind. A word
    // may go into several wordbooks, and alone among the words (an empty `bookId`), but once into each. Gives nothing
    // when it is there already, on its way, or no word.
    std::optional<DictionaryResult> beginSaving(const QString &rowId, const QString &bookId);
    void endSaving(const QString &rowId, const QString &bookId);
    void markSaved(const QString &rowId, const QString &bookId);

private:
    void add(GameVocabularyRow row);
    const DictionaryResult *entryOf(const QString &rowId) const;

    QList<GameVocabularyRow> m_rows;
    QList<QHash<QString, DictionaryResult>> m_entries; // of the last texts, by row
    QSet<QString> m_registered;                        // rows
    QMultiHash<QString, QString> m_saving;             // wordbooks by row
    QMultiHash<QString, QString> m_saved;
    int m_saves = 0;
};
