#include "app/ui/assistant/markdown/shown_block.h"

#include "app/domain/chat/inline_readings.h"
#include "app/ui/assistant/markdown/block_parts.h"

QString choiceIcon(const QString &choice)
{
    const bool isBox = choice.startsWith(u'[');
    if (choice.size() != 3 || !(isBox || choice.startsWith(u'(')))
        return {};
    const bool isChosen = choice[1] != u' ';
    return isBox ? (isChosen ? u"square-check"_s : u"square"_s) : (isChosen ? u"circle-dot"_s : u"circle"_s);
}

qreal ShownBlock::frameAt(int frame, int em) const
{
    qreal left = 0;
    for (int i = 0; i < frame; ++i)
        left += qRound(em * (block.frames[i].isQuote ? 1 : 1.6));
    return left;
}

static qreal gapBetween(const ReplyBlock &above, const ReplyBlock &below)
{
    if (below.kind == ReplyBlock::Heading)
        return 1.2;
    const bool areItems =
        !above.frames.isEmpty() && !below.frames.isEmpty() && !above.frames[0].isQuote && !below.frames[0].isQuote;
    return areItems || above.kind == ReplyBlock::Heading ? 0.35 : 0.75;
}

static int sharedFrames(const ReplyBlock &above, const ReplyBlock &below)
{
    int shared = 0;
    while (shared < std::min(above.frames.size(), below.frames.size()) &&
           above.frames[shared].isQuote == below.frames[shared].isQuote)
        ++shared;
    return shared;
}

bool holdsKanji(const ReplyPieces &pieces)
{
    return std::ranges::any_of(pieces, [](const ReplyPiece &piece) {
        return piece.kind == ReplyPiece::Text && holdsReadableKanji(piece.text);
    });
}

static bool holdsKanji(ReplyBlock block)
{
    bool found = false;
    block.eachText([&found](const ReplyPieces &pieces) { found = found || holdsKanji(pieces); });
    return found;
}

QString textAsWide(const ReplyPieces &pieces)
{
    double excess = 0;
    for (const ReplyPiece &piece : pieces) {
        if (piece.reading.isEmpty())
            continue;
        excess += 0.4;
        for (const ChatReading &part : readingsOverKanji(piece.text, piece.reading))
            excess += std::max(0.0, 0.55 * double(part.reading.size()) - double(part.term.size()));
    }
    return plainText(pieces) + QString(qsizetype(std::ceil(excess)), u'\u3000');
}

static QStringList widestCells(const QList<QList<ReplyCell>> &rows)
{
    QStringList widest;
    for (const QList<ReplyCell> &row : rows) {
        widest.resize(std::max(widest.size(), row.size()));
        for (qsizetype i = 0; i < row.size(); ++i) {
            const QString text = textAsWide(row[i].pieces);
            if (text.size() > widest[i].size())
                widest[i] = text;
        }
    }
    return widest;
}

QList<ShownBlock> shownBlocks(const QList<ReplyBlock> &blocks, bool withReadings)
{
    QList<ShownBlock> shown;
    const auto append = [&](const ReplyBlock &block) {
        const bool hasRoomForReadings = withReadings && holdsKanji(block);
        const QList<ReplyBlock> parts = partsOf(block);
        const QStringList columns = parts.size() > 1 ? widestCells(block.rows) : QStringList();
        for (const ReplyBlock &part : parts) {
            ShownBlock next{int(shown.size()), part, hasRoomForReadings};
            next.widestCells = columns;
            next.goesOn = &part != &parts.last();
            next.continues = &part != &parts.first();
            if (!shown.isEmpty()) {
                next.sharedFrames = sharedFrames(shown.last().block, part);
                next.gap = next.continues ? 0 : gapBetween(shown.last().block, part);
            }
            shown.append(next);
        }
    };
    for (const ReplyBlock &block : blocks) {
        // The marker of an item that begins with code or a table has a line of its own.
        const bool hasMarker =
            std::ranges::any_of(block.frames, [](const ReplyFrame &frame) { return !frame.marker.isEmpty(); });
        if (hasMarker && ShownBlock{0, block}.isWide())
            append({ReplyBlock::Paragraph, block.frames});
        append(block);
    }
    return shown;
}
