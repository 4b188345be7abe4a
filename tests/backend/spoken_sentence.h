#pragma once
#include "backend/dictionary/dictionary.h"

#include <QStringList>

#include <set>
#include <span>

// The ways to read a sentence aloud: MeCab tells one for each of its words, the dictionary has the others. 開く is あく
// and ひらく.
class SpokenSentence
{
public:
    SpokenSentence(Dictionary &dictionary, std::span<const Morpheme> words) : m_dictionary(dictionary), m_words(words)
    {}

    // Nothing if the reading is one of them; else where it goes wrong, and what would be right.
    std::optional<QString> faultOf(const QString &reading);

private:
    QStringList readingsOf(std::span<const Morpheme> words);
    std::set<qsizetype> endsOf(std::span<const Morpheme> words, const QString &text, qsizetype start);
    size_t lengthOfNoun(size_t word);
    QString likelyReading();

    Dictionary &m_dictionary;
    const std::span<const Morpheme> m_words;
};
