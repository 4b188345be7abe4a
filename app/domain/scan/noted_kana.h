#pragma once
#include <QList>
#include <QString>

// Kana that may tell how the word before them is read: 会社員（かいしゃいん）, 大（おお）きい, or 学校 がっこう in a
// list. There they may also come first: はし 箸.
struct NotedKana
{
    qsizetype start, end; // of what leaves the text with them
    qsizetype kanji;      // where the last one of the word stands
    QString kana;
    QString ofKanji; // た of 食べる（たべる）
    bool inBrackets;
    QString wordBehind = {}; // where they come first
};
QList<NotedKana> findNotedKana(const QString &text); // in their order
