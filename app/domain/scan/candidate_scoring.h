#pragma once
#include "api/dictionary.h"
#include "app/domain/app_language.h"
#include "app/domain/scan/extracted_word.h"

// A term from a text, with all that it is compared by.
struct CandidateTerm
{
    CandidateTerm(const QString &term);

    QString normalized;
    QStringList lookupForms; // without itself
};

// Whether a word of the dictionary may stand for the term at all.
bool shouldAllowDictionarySubstitution(const CandidateTerm &term, const QString &word, const QString &reading);

// How well it does. `position` is its entry's place in the dictionary's answer.
int scoreDictionaryCandidate(const CandidateTerm &term, const QString &word, const QString &reading, int position);

// Whether so little would be left of the term that the word must be another one. Both are normalised.
bool isOverContractedMapping(const QString &term, const QString &word);

// The written form, of all that the dictionary has given for a candidate, that the candidate most likely stands for.
// It stays unresolved when none can.
ExtractedWord toExtractedWord(const QString &term, const QList<DictionaryResult> &entries, AppLanguage language);
