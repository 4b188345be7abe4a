#include "app/ui/scan/scan_state.h"

QList<ExtractedWord> ScanState::addableRows() const
{
    QList<ExtractedWord> rows = words;
    rows.removeIf([this](const ExtractedWord &word) { return !word.isResolved() || ownedTerms.contains(word.term); });
    return rows;
}

QList<ExtractedWord> ScanState::selectedRows() const
{
    QList<ExtractedWord> rows = addableRows();
    rows.removeIf([this](const ExtractedWord &word) { return !selectedTerms.contains(word.term); });
    return rows;
}

QList<CreateWordRequest> ScanState::wordsToAdd() const
{
    if (phase == ScanPhase::Done)
        return failedWords;
    QList<CreateWordRequest> chosen;
    for (const ExtractedWord &word : selectedRows())
        chosen.append({.dictionaryEntryId = *word.dictionaryEntryId,
                       .jlptLevel = word.jlptLevel,
                       .meaning = word.meaning,
                       .reading = word.reading,
                       .term = word.term});
    return chosen;
}

QSet<QString> ScanState::termsMatching(const JlptPreset &preset) const
{
    QSet<QString> terms;
    for (const ExtractedWord &word : addableRows()) {
        if (preset.contains(word.jlptLevelOrZero()))
            terms.insert(word.term);
    }
    return terms;
}
