#pragma once
#include <QFont>
#include <QImage>
#include <QStringList>

struct Sentence
{
    QString text;
    QString reading;
};

// From everyday life, easy ones and hard ones. Pictures are drawn from them: who changes one changes those.
const QList<Sentence> &sentences();

// What a game shows: two lines of dialogue, as a part of its screen.
struct Dialogue
{
    QImage picture;
    QString text;
};

enum class DialogueKind {
    Plain, // in turns on paper and in boxes
    Outlined,
    Furigana,
    Vertical,
    DarkBox,
    LightBox,
    ColouredBox,
    SeeThroughBox
};

// The same number gives the same picture. `pixels` is the height of the letters. Without a `family` they are the
// program's own, medium or bold.
Dialogue dialogue(DialogueKind kind, int pixels, int number, const QString &family = {});

// A scene, in a third of the cases with a dark box over it and in another third with a light one.
QImage pictureWithoutText(int number);

QFont dialogueFont(int pixels, bool bold = false);

// What is said in a word, in a box of its own.
const QStringList &exclamations();
QImage exclamation(const QString &text, int pixels, const QString &family = {});

// How many characters must be changed, added or left out to get the one from the other; spaces don't count.
int wrongCharacters(const QString &read, const QString &written);
