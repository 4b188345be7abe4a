#include "app/domain/basics/romaji_input.h"

#include "app/domain/basics/kana_conversion.h"

static int trailingNs(const QString &text)
{
    const auto other = std::find_if(text.rbegin(), text.rend(), [](QChar c) { return c != u'n' && c != u'N'; });
    return int(other - text.rbegin());
}

static QString nasalFor(const QString &text, bool hiraganaOnly)
{
    return !hiraganaOnly && text.endsWith(u'N') ? QStringLiteral("ン") : QStringLiteral("ん");
}

QString RomajiKanaFormatter::format(const QString &text) const
{
    // The conversion would take an "n" at the end for finished too early: "kan" may become "kana".
    const int ns = trailingNs(text);
    const QString rest = text.chopped(ns);
    return (hiraganaOnly ? toHiragana(rest) : toKana(rest)) + nasalFor(text, hiraganaOnly).repeated(ns / 2) +
           text.right(ns % 2);
}

QString flushPendingKana(const QString &text, bool hiraganaOnly)
{
    return trailingNs(text) % 2 == 0 ? text : text.chopped(1) + nasalFor(text, hiraganaOnly);
}

QString flushPendingKanaOfQuery(const QString &text)
{
    const QString before = text.chopped(trailingNs(text));
    const bool latinWord = !before.isEmpty() && before.back().isLetter() && before.back() < QChar(0x250);
    return latinWord ? text : flushPendingKana(text);
}
