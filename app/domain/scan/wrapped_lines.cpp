#include "app/domain/scan/wrapped_lines.h"

#include "app/domain/scan/characters.h"

static constexpr qsizetype narrowestColumn = 9; // menus, lists and speech bubbles are narrower
static constexpr qsizetype raggedness = 3; // marks that may not begin a line move its end, and so do narrow letters

static bool isInWord(QChar c) { return c.isLetter() && (isJapanese(c) || c == u'々'); }

// Whether a word may go on behind the break. None has a kanji behind these particles and endings.
static bool mayRunOn(QStringView line, QStringView next)
{
    const bool endsWord = QStringView(u"をにはがでとへもただねよぞうくぐすつぬぶむる").contains(line.back());
    return (isInWord(line.back()) || line.back().isDigit()) && isInWord(next.front()) &&
           !(endsWord && isIdeograph(next.front()));
}

// The first mark that tells what a line is: a part of a sentence, or what somebody says behind their name.
static QChar firstMark(QStringView line)
{
    const auto mark =
        std::ranges::find_if(line, [](QChar c) { return QStringView(u"、。，．！？!?…」』：:").contains(c); });
    return mark == line.end() ? QChar() : *mark;
}

QList<bool> wrappedLines(const QStringList &lines)
{
    const auto lengthAt = [&lines](qsizetype line) { return lines.value(line).size(); };
    QList<bool> wrapped(lines.size());
    bool isSentence = false; // what begins with the line below
    for (qsizetype i = lines.size() - 1; i >= 0; --i) {
        const bool isFull =
            lengthAt(i) >= narrowestColumn && lengthAt(i) + raggedness >= std::max(lengthAt(i - 1), lengthAt(i + 1));
        const QChar mark = firstMark(lines.at(i));
        const bool holdsSentence = !mark.isNull() && mark != u'：' && mark != u':';
        wrapped[i] =
            isFull && lengthAt(i + 1) > 0 && (isSentence || holdsSentence) && mayRunOn(lines.at(i), lines.at(i + 1));
        isSentence = mark.isNull() ? isFull && isSentence : holdsSentence;
    }
    return wrapped;
}
