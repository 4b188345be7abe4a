#pragma once
#include <QString>

#include <optional>

// Why a candidate isn't worth offering as a word.
enum class RejectionReason { empty, noJapanese, containsDigit, affixOnly, inflectionOnly, functionWord, noisePattern };

QString normalizeExtractedTerm(const QString &term); // without compatibility characters and any space

// Terms from a text are often words with a particle or an ending, or what is left of one. Dictionary forms only look
// like that: 特に, 見出し, キー, ママ.
enum class TermOrigin { text, dictionaryForm };

std::optional<RejectionReason> extractedTermRejectionReason(const QString &term, TermOrigin origin = TermOrigin::text);
inline bool shouldRejectExtractedTerm(const QString &term, TermOrigin origin = TermOrigin::text)
{
    return extractedTermRejectionReason(term, origin).has_value();
}
