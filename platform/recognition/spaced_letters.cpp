#include "platform/recognition/spaced_letters.h"

#include <QRegularExpression>

static QString textWithGaps(const QList<RecognizedWord> &words)
{
    static constexpr double narrowestGap = 0.8; // letter heights; く and ト stand half as far apart
    double height = 0;
    for (const RecognizedWord &word : words)
        height = std::max(height, word.box.height());
    QString text = words.first().text;
    for (qsizetype i = 1; i < words.size(); ++i) {
        const bool isGap = words[i].box.left() - words[i - 1].box.right() > narrowestGap * height;
        text += (isGap ? QChar(QChar::SpecialCharacter(0x3000)) : QChar(u' ')) + words[i].text;
    }
    return text;
}

QList<RecognizedLine> withGaps(QList<RecognizedLine> lines)
{
    for (RecognizedLine &line : lines) {
        if (!line.words.isEmpty())
            line.text = textWithGaps(line.words);
    }
    return lines;
}

// Beside Latin letters and digits, too: "T シャツ" is a shirt, and "5 月" a moon.
QString withoutLetterSpacing(QString line)
{
    static const QString japanese = u"[\\x{3001}-\\x{9fff}\\x{ff01}-\\x{ff60}]"_s;
    static const QRegularExpression spacing(u"(?<=%1) | (?=%1)"_s.arg(japanese));
    return line.remove(spacing);
}
