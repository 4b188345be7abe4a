#include "app/ui/game_ocr/vocabulary/found_words.h"

#include "app/domain/words/dictionary_entry.h"

using namespace Qt::StringLiterals;

static constexpr qsizetype mostRows = 200, longestId = 100, longestTerm = 100;

void FoundWords::take(const GameTextLookup &lookup, AppLanguage language)
{
    m_rows.clear();
    m_entries.clear();
    for (const DictionaryResult &entry : lookup.entries) {
        const QString id = entry.id.value_or(QString());
        if (id.isEmpty() || m_entries.contains(id) || m_rows.size() == mostRows)
            continue;
        m_entries.insert(id, entry);
        add({.id = id,
             .term = gameEntryTerm(entry),
             .reading = boundedText(entryReading(entry), 200),
             .meaning = boundedText(gameEntryMeaning(entry, language), 700)});
    }
    for (const QString &term : lookup.missing)
        add({.id = u"missing:"_s + term, .term = term, .state = GameWordState::missing});
    for (const QString &term : lookup.failed)
        add({.id = u"failed:"_s + term, .term = term, .state = GameWordState::failed});
}

// One row that breaks the rules of a snapshot would keep all of it from the window above the game.
void FoundWords::add(GameVocabularyRow row)
{
    const auto isThere = [&](const GameVocabularyRow &other) { return other.id == row.id; };
    if (m_rows.size() == mostRows || row.term.isEmpty() || row.id.size() > longestId ||
        std::ranges::any_of(m_rows, isThere))
        return;
    row.term = boundedText(row.term, longestTerm);
    m_rows << row;
}

void FoundWords::clear()
{
    m_rows.clear();
    m_entries.clear();
}

void FoundWords::forgetUser()
{
    clear();
    m_registered.clear();
    m_saving.clear();
    m_saved.clear();
}

QList<GameVocabularyRow> FoundWords::rows() const
{
    QList<GameVocabularyRow> rows = m_rows;
    for (GameVocabularyRow &row : rows) {
        row.registered = m_registered.contains(row.term);
        if (row.state == GameWordState::ready && m_saving.contains(row.id))
            row.state = GameWordState::saving;
        else if (row.state == GameWordState::ready && m_saved.contains(row.id))
            row.state = GameWordState::saved;
    }
    return rows;
}

QStringList FoundWords::terms() const
{
    QStringList terms;
    for (const GameVocabularyRow &row : m_rows) {
        if (row.state == GameWordState::ready)
            terms << row.term;
    }
    terms.removeDuplicates();
    return terms;
}

std::optional<DictionaryResult> FoundWords::beginSaving(const QString &rowId, const QString &bookId)
{
    const auto entry = m_entries.constFind(rowId);
    // While one of its saves runs, the row is not offered for another.
    if (entry == m_entries.cend() || m_saving.contains(rowId) || m_saved.contains(rowId, bookId))
        return {};
    m_saving.insert(rowId, bookId);
    return *entry;
}

void FoundWords::endSaving(const QString &rowId, const QString &bookId) { m_saving.remove(rowId, bookId); }

void FoundWords::markSaved(const QString &rowId, const QString &bookId)
{
    m_saved.insert(rowId, bookId);
    if (const auto entry = m_entries.constFind(rowId); entry != m_entries.cend())
        m_registered.insert(gameEntryTerm(*entry));
}
