#pragma once
#include <QImage>

// What a game shows: two lines of dialogue, as a part of its screen.
struct Dialogue
{
    QImage picture;
    QString text;
};

enum class DialogueKind { Plain, Outlined, Furigana, Vertical };

// The same number gives the same picture. `pixels` is the height of the letters.
Dialogue dialogue(DialogueKind kind, int pixels, int number);

// How many characters must be changed, added or left out to get the one from the other; spaces don't count.
int wrongCharacters(const QString &read, const QString &written);
