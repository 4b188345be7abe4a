#pragma once
#include <QStringList>

// Rewrites a text field while romaji is typed into it. Where the text changes, the caret goes to its end.
struct RomajiKanaFormatter
{
    bool hiraganaOnly = false; // otherwise capital letters give katakana
    QString format(const QString &text) const;
};

// Completes an "n" that still waits for its next letter, when the text is taken.
QString flushPendingKana(const QString &text, bool hiraganaOnly = false);

// What somebody may mean who types words in Latin letters, the likeliest first; nothing when it is no romaji. Most
// people write words as they are spelled in romaji (onna, konnichiwa), and not as the rules above want them (onnna,
// konnnichiha).
QStringList kanaSpellings(const QString &text);
