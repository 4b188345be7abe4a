#include "app/domain/scan/wrapped_lines.h"

#include "app/domain/scan/characters.h"

#include <QRegularExpression>

// In halves of a character, which Latin letters take.
static constexpr qsizetype narrowestColumn = 18; // menus, lists and speech bubbles are narrower
static constexpr qsizetype raggedness = 3;       // marks that may not begin a line move its end

static qsizetype widthOf(QStringView text)
{
    const auto isNarrow = [](QChar c) { return c < u'\u1100' || (c >= u'｡' && c <= u'ﾟ'); };
    return 2 * text.size() - std::ranges::count_if(text, isNarrow);
}

// In running text sentences begin anywhere. Those of lists, chats and logs have lines of their own.
static bool holdsSentenceStart(const QString &line)
{
    static const QRegularExpression start(QStringLiteral("\\p{L}[。．｡.]\\h*[\\p{Han}\\p{Hiragana}\\p{Katakana}]"));
    return start.match(line).hasMatch();
}

static bool isInWord(QChar c) { return c.isLetter() && (isJapanese(c) || c == u'々'); }
static bool endsInWord(QStringView line) { return isInWord(line.back()) || line.back().isDigit(); }

// Whether a word may go on behind the break. None has a kanji behind these particles and endings.
static bool mayRunOn(QStringView line, QStringView next)
{
    const bool endsWord = QStringView(u"をにはがでとへもただねよぞうくぐすつぬぶむる").contains(line.back());
    return endsInWord(line) && isInWord(next.front()) && !(endsWord && isIdeograph(next.front()));
}

// For each line, how wide the widest one of its paragraph is.
static QList<qsizetype> paragraphWidths(const QStringList &lines)
{
    QList<qsizetype> widths(lines.size());
    for (auto start = lines.begin(), end = start; start != lines.end(); start = end + (end != lines.end())) {
        end = std::find(start, lines.end(), QString());
        qsizetype width = 0;
        for (auto line = start; line != end; ++line)
            width = std::max(width, widthOf(*line));
        std::fill_n(widths.begin() + (start - lines.begin()), end - start, width);
    }
    return widths;
}

// Menus, logs and tables of a game end without a mark, and choices above a question hold none.
static bool isMessage(const QStringList &lines, qsizetype full)
{
    static const QRegularExpression end(QStringLiteral("[。.！!？?」』]$")),
        phrase(QStringLiteral("[、。！!？?]\\s*\\p{L}"));
    const QString text = lines.join(u'\n');
    return text.contains(end) && (full == 1 || text.contains(phrase));
}

// A page breaks its lines where they are full, and elsewhere they end with a mark. One such line may be chance,
// though not in a message.
QList<bool> wrappedLines(const QStringList &lines, TextKind kind)
{
    const QList<qsizetype> widths = paragraphWidths(lines);
    QList<bool> wrapped(lines.size());
    qsizetype open = 0, full = 0;
    for (qsizetype i = 0; i + 1 < lines.size(); ++i) {
        if (lines.at(i).isEmpty() || lines.at(i + 1).isEmpty() || !endsInWord(lines.at(i)))
            continue;
        ++open;
        if (widthOf(lines.at(i)) + raggedness < std::max(widths.at(i), narrowestColumn))
            continue;
        ++full;
        wrapped[i] = mayRunOn(lines.at(i), lines.at(i + 1));
    }
    const bool isPage = full >= 2 && 2 * full > open && std::ranges::any_of(lines, holdsSentenceStart);
    const bool isWrapped = isPage || (kind == TextKind::Message && isMessage(lines, full));
    return isWrapped ? wrapped : QList<bool>(lines.size());
}
