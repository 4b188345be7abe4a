#pragma once
#include <QString>

#include <cstdint>
#include <span>
#include <vector>

// The Korean voice reads a text as numbers, one for each letter (jamo) of it.

// Every syllable as its two or three letters; all else as it is.
QString decomposeHangul(QStringView text);

// The text as the voice's models were taught to see it.
QString preprocessText(const QString &text);

// `indexer` has a number for each UTF-16 code unit, negative for those that the voice doesn't know: they are left out.
std::vector<std::int64_t> textToIds(const QString &text, std::span<const int> indexer);
