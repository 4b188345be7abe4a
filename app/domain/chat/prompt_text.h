#pragma once
#include "api/json.h"

// The first `max` code points: an emoji counts once and is never split.
QString firstCodePoints(const QString &text, int max);

// Hardly any word or idiom of the dictionary is longer, nor is what it means.
constexpr int longestName = 40;  // of a word, a reading, a wordbook
constexpr int longestText = 400; // of a meaning, a sentence

// A text of the learner or the backend as a model may see it: one line without angle brackets, and not too long.
QString sanitizeForPrompt(const QString &text, int max = longestText);
// The same for all texts in it.
void sanitizeForPrompt(Json &value);
