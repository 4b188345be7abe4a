#include "app/domain/scan/noted_kana.h"

#include "app/domain/basics/kana_conversion.h"
#include "app/domain/words/record_lists.h"

#include <QRegularExpression>

// Finds the ending behind a word's last kanji, all that leaves the text, the kana, and those before the same ending.
static QRegularExpression behindKanji(const QString &before, const QString &noted)
{
    const QString kana = u"(([ぁ-ゖァ-ヺー]+?)\\1)"_s;
    return QRegularExpression(before + u"[\\p{Han}々]([ぁ-ゖ]*+)("_s + noted.arg(kana) + u')',
                              QRegularExpression::MultilineOption);
}

// A word goes on behind the brackets in kana, 大（おお）きい, or with the next kanji. From all else the closing one
// keeps it apart: 本（ほん）book.
static const QRegularExpression &inBrackets()
{
    static const QRegularExpression expression =
        behindKanji({}, u"\\h*+[（(［\\[〔【]\\h*+%1(?:[・、,／/][ぁ-ゖァ-ヺー]+)*+\\h*+(?=[）)］\\]〕】])"
                        "(?:.(?:\\h*+(?=[ぁ-ゖ])|(?=\\p{Han}|\\h*+(?![\\p{L}\\p{N}]))))?"_s);
    return expression;
}

// In a sentence with blanks between its words, 空 から 落ちる, more Japanese follows, or it is a mere particle: 人 と.
static const QRegularExpression &inNextColumn()
{
    static const QRegularExpression expression =
        behindKanji(u"^[^\\p{Han}\\p{Hiragana}\\p{Katakana}\\n]*+[\\p{Han}々ぁ-ゖ]*"_s,
                    u"\\h++(?=[ぁ-ゖァ-ヺー]{2})%1(?!\\h*+[\\p{Han}\\p{Hiragana}\\p{Katakana}ー])"_s);
    return expression;
}

// A line of a list has nothing Japanese behind the word: はし 箸 chopsticks.
static const QRegularExpression &inFirstColumn()
{
    static const QRegularExpression expression(
        u"^[^\\p{Han}\\p{Hiragana}\\p{Katakana}\\n]*+(([ぁ-ゖァ-ヺー]++)(?:\\h++|(?=[（(［\\[〔【])))[（(［\\[〔【]?+"
        "([ぁ-ゖ\\p{Han}々]*([\\p{Han}々])[ぁ-ゖ]*+)(?![^\\n]*[\\p{Han}\\p{Hiragana}\\p{Katakana}])"_s,
        QRegularExpression::MultilineOption);
    return expression;
}

QList<NotedKana> findNotedKana(const QString &text)
{
    QList<NotedKana> found;
    for (const QRegularExpression *expression : {&inBrackets(), &inNextColumn()}) {
        for (const QRegularExpressionMatch &match : expression->globalMatch(text))
            found.append({.start = match.capturedStart(2),
                          .end = match.capturedEnd(2),
                          .kanji = match.capturedStart(1) - 1,
                          .kana = toHiragana(match.captured(3)),
                          .ofKanji = toHiragana(match.captured(4)),
                          .inBrackets = expression == &inBrackets()});
    }
    for (const QRegularExpressionMatch &match : inFirstColumn().globalMatch(text)) {
        const QString kana = toHiragana(match.captured(2));
        found.append({.start = match.capturedStart(1),
                      .end = match.capturedEnd(1),
                      .kanji = match.capturedStart(4),
                      .kana = kana,
                      .ofKanji = kana,
                      .inBrackets = false,
                      .wordBehind = match.captured(3)});
    }
    return sortedBy(found, &NotedKana::start);
}
