#include "app/domain/basics/romaji_input.h"

#include "app/domain/basics/kana_conversion.h"

#include <QRegularExpression>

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

QStringList kanaSpellings(const QString &text)
{
    static const QRegularExpression latin(QStringLiteral("[A-Za-z]")),
        nasal(QStringLiteral("nn(?=[aiueo])"), QRegularExpression::CaseInsensitiveOption),
        particle(QStringLiteral("wa$"), QRegularExpression::CaseInsensitiveOption);
    const QString full = QString(text).replace(nasal, QStringLiteral("nnn"));
    QStringList spellings;
    for (const QString &romaji : {text, QString(full).replace(particle, QStringLiteral("ha")), full}) {
        const QString kana = flushPendingKana(RomajiKanaFormatter().format(romaji));
        if (kana != text && !kana.contains(latin))
            spellings << kana;
    }
    spellings.removeDuplicates();
    return spellings;
}
