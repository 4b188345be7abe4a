#pragma once
#include <QString>

// The first `max` code points: an emoji counts once and is never split.
QString firstCodePoints(const QString &text, int max);

// A text of the learner or the backend as a model may see it: one line without angle brackets, and not too long.
QString sanitizeForPrompt(const QString &text, int max);
