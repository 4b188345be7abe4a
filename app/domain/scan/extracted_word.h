#pragma once
#include <QObject>

#include <optional>

// How a candidate was found in the dictionary: as it is written, as an inflected form, by its reading, or as one half
// of four kanji.
enum class MatchSource { exact, inflection, reading, split };

// A word that a scan has found. It can be added once it is known in the dictionary.
struct ExtractedWord
{
    Q_GADGET
    Q_PROPERTY(QString term MEMBER term CONSTANT)
    Q_PROPERTY(QString reading MEMBER reading CONSTANT)
    Q_PROPERTY(QString meaning MEMBER meaning CONSTANT)
    Q_PROPERTY(int jlptLevel READ jlptLevelOrZero CONSTANT) // 0 when it has none
    Q_PROPERTY(bool isResolved READ isResolved CONSTANT)
    Q_PROPERTY(bool isAdjusted READ isAdjusted CONSTANT) // isn't written as it was in the text
public:
    QString term;
    QString reading = {};
    QString meaning = {};
    std::optional<int> jlptLevel = {};
    std::optional<QString> dictionaryEntryId = {};
    std::optional<MatchSource> matchSource = {};

    int jlptLevelOrZero() const { return jlptLevel.value_or(0); }
    bool isResolved() const { return dictionaryEntryId.has_value(); }
    bool isAdjusted() const { return matchSource && matchSource != MatchSource::exact; }
    bool operator==(const ExtractedWord &) const = default;
};
