#pragma once
#include "backend/dictionary/text_words.h"

// Of the words in these lines, those that are worth learning, and where they stand, as the JSON that callers expect.
Json wordsToLearn(Entries &entries, TextWords &texts, const std::vector<std::string> &lines);

// The entry of the word in kanji that a word in kana stands for.
std::optional<Row> entryMeant(Entries &entries, const Morpheme &word);
