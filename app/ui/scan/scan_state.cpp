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

QSet<QString> ScanState::termsMatching(const JlptPreset &preset) const
{
    QSet<QString> terms;
    for (const ExtractedWord &word : addableRows()) {
        if (preset.contains(word.jlptLevelOrZero()))
            terms.insert(word.term);
    }
    return terms;
}
