#include "app/ui/assistant/markdown/shown_block.h"

#include "app/domain/chat/inline_readings.h"

using namespace Qt::StringLiterals;

static qreal widthOf(const ReplyFrame &frame) { return frame.isQuote ? 1 : 1.6; }

QString choiceIcon(const QString &choice)
{
    const bool isBox = choice.startsWith(u'[');
    if (choice.size() != 3 || !(isBox || choice.startsWith(u'(')))
        return {};
    const bool isChosen = choice[1] != u' ';
    return isBox ? (isChosen ? u"square-check"_s : u"square"_s) : (isChosen ? u"circle-dot"_s : u"circle"_s);
}

QVariantList ShownBlock::frames() const
{
    QVariantList frames;
    qreal x = 0;
    for (int i = 0; i < block.frames.size(); ++i) {
        const ReplyFrame &frame = block.frames[i];
        if (frame.isQuote || !frame.marker.isEmpty())
            frames << QVariantMap{{u"isQuote"_s, frame.isQuote},
                                  {u"goesOn"_s, i < sharedFrames},
                                  {u"marker"_s, frame.marker},
                                  {u"icon"_s, choiceIcon(frame.marker)},
                                  {u"x"_s, x}};
        x += widthOf(frame);
    }
    return frames;
}

qreal ShownBlock::indent() const
{
    qreal indent = 0;
    for (const ReplyFrame &frame : block.frames)
        indent += widthOf(frame);
    return indent;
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
    for (const ReplyBlock &block : blocks) {
        ShownBlock next{int(shown.size()), block};
        if (!shown.isEmpty()) {
            next.gap = gapBetween(shown.last().block, block);
            next.sharedFrames = sharedFrames(shown.last().block, block);
        }
        next.hasRoomForReadings = withReadings && holdsKanji(block);
        shown.append(next);
    }
    return shown;
}
