#pragma once
#include <QString>

#include <optional>

// Why a candidate isn't worth offering as a word.
enum class RejectionReason { empty, noJapanese, containsDigit, affixOnly, inflectionOnly, functionWord, noisePattern };

QString normalizeExtractedTerm(const QString &term); // without compatibility characters and any space
std::optional<RejectionReason> extractedTermRejectionReason(const QString &term);
inline bool shouldRejectExtractedTerm(const QString &term) { return extractedTermRejectionReason(term).has_value(); }
