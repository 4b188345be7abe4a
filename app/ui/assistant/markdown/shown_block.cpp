#include "app/ui/assistant/markdown/shown_block.h"

#include "app/domain/chat/inline_readings.h"

using namespace Qt::StringLiterals;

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

QList<ShownBlock> shownBlocks(const QList<ReplyBlock> &blocks, bool withReadings)
{
    QList<ShownBlock> shown;
    const auto append = [&](const ReplyBlock &block) {
        ShownBlock next{int(shown.size()), block, withReadings && holdsKanji(block)};
        if (!shown.isEmpty()) {
            next.sharedFrames = sharedFrames(shown.last().block, block);
            next.gap = gapBetween(shown.last().block, block);
        }
        shown.append(next);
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
