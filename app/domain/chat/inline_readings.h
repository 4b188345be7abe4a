#pragma once
#include "app/domain/chat/reply_sources.h"

// Models write readings into their replies, "食べる（たべる）", although the program shows its own above the kanji. All
// of this leaves code and the targets of links alone.

// Kanji, kana and digits without a break but that of emphasis, with a kanji at least.
struct JapaneseRun
{
    QString text;            // without the marks of emphasis
    QList<int> places;       // of its characters in the reply
    TextRange annotation;    // the brackets behind it with a reading
    QString written = {};    // that reading, in hiragana
    bool isDoubtful = false; // a particle or an ending may be meant, "ご飯（を）食べる", "勉強（する）"
};
QList<JapaneseRun> japaneseRuns(const QString &text);
bool holdsReadableKanji(QStringView word);

// The reading of a word in the parts that its kanji have, by their places in it: た and もの of 食べ物. The whole one
// where it isn't clear which kanji has what, as in 飲み水.
QList<ChatReading> readingsOverKanji(const QString &word, const QString &reading);

// The dictionary's readings, which are in their order, but for words behind which the model wrote another one: these
// have that one, or none where it isn't clear which word it is meant for. Without a dictionary, those that are written
// are there all the same, so that an arriving reply is laid out as it will stay.
QList<ChatReading> withWrittenReadings(const QString &text, QList<ChatReading> readings);

// The readings in the text that only repeat the given ones.
QList<TextRange> redundantReadingAnnotations(const QString &text, const QList<ChatReading> &readings);
QString withoutRedundantReadings(const QString &text, const QList<ChatReading> &readings);
