#pragma once
#include <QString>

// Rewrites a text field while romaji is typed into it. Where the text changes, the caret goes to its end.
struct RomajiKanaFormatter
{
    bool hiraganaOnly = false; // otherwise capital letters give katakana
    QString format(const QString &text) const;
};

// Completes an "n" that still waits for its next letter, when the text is taken.
QString flushPendingKana(const QString &text, bool hiraganaOnly = false);

// The same for a text that may be in another language: the "n" of "train" stays.
QString flushPendingKanaOfQuery(const QString &text);
