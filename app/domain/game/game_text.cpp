#include "app/domain/game/game_text.h"

#include <QRegularExpression>
#include <QStringList>

using namespace Qt::StringLiterals;

// Hiragana, katakana and kanji; `runs` adds the signs that stand within a word.
static const QString letters = uR"(\x{3041}-\x{3096}\x{30a1}-\x{30fa}\x{4e00}-\x{9fff}\x{3400}-\x{4dbf})"_s;
static const QString runs = letters + uR"(\x{3005}\x{3006}\x{30f5}\x{30f6}\x{30fc})"_s;

static QRegularExpression pattern(const QString &text)
{
    return QRegularExpression(text, QRegularExpression::UseUnicodePropertiesOption);
}

static QString withoutSpace(QString text)
{
    static const QRegularExpression space = pattern(uR"(\s+)"_s);
    return text.remove(space);
}

// "こ ん に ち は" is one word; in "これ は" the first two letters stand together, so that the gap means something.
static QString joinLetterSpaced(const QString &text)
{
    static const QRegularExpression spaced = pattern(u"(?<![%1])[%1](?:\\s+[%1](?![%1]))+"_s.arg(runs));
    QString joined;
    qsizetype end = 0;
    for (const auto &match : spaced.globalMatch(text)) {
        joined += text.mid(end, match.capturedStart() - end) + withoutSpace(match.captured());
        end = match.capturedEnd();
    }
    return joined + text.mid(end);
}

QString normalizeGameOcrText(const QString &text)
{
    QString plain = text.normalized(QString::NormalizationForm_KC);
    plain.replace(u"\r\n"_s, u"\n"_s).replace(u'\r', u'\n');
    QStringList lines = plain.split(u'\n');
    for (QString &line : lines)
        line = line.simplified();
    return joinLetterSpaced(lines.join(u'\n').trimmed());
}

QString gameOcrTextIdentity(const QString &text)
{
    static const QRegularExpression gap = pattern(u"(?<=[%1])\\s+(?=[%1])"_s.arg(runs));
    return normalizeGameOcrText(text).remove(gap);
}

bool holdsJapaneseLetter(const QString &text)
{
    static const QRegularExpression letter = pattern(u"[%1]"_s.arg(letters));
    return letter.match(text).hasMatch();
}

QString normalizeGameTerm(const QString &term) { return term.trimmed().normalized(QString::NormalizationForm_KC); }

bool validGameTerm(const QString &term)
{
    static const QRegularExpression word = pattern(uR"(\A[%1A-Za-z0-9\x{30fb}]{1,50}\z)"_s.arg(runs));
    return holdsJapaneseLetter(term) && word.match(term).hasMatch();
}
