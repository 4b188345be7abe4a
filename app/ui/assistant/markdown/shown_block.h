#pragma once
#include "app/domain/chat/markdown/reply_blocks.h"

#include <QVariant>
#include <qqmlintegration.h>

// A block of a reply as its item draws it. `em` is the size of the text around it.
class ShownBlock
{
    Q_GADGET
    QML_VALUE_TYPE(shownBlock)
    Q_PROPERTY(bool isRule READ isRule CONSTANT)
    Q_PROPERTY(bool isCode READ isCode CONSTANT)
    Q_PROPERTY(bool isWide READ isWide CONSTANT)
    Q_PROPERTY(bool mayScroll READ mayScroll CONSTANT) // sideways, where something finds no room
    Q_PROPERTY(bool continues MEMBER continues CONSTANT)
    Q_PROPERTY(bool goesOn MEMBER goesOn CONSTANT)
public:
    int id = 0; // its place in the reply
    ReplyBlock block;
    bool hasRoomForReadings = false; // so that they can come later without moving the lines
    int sharedFrames = 0;            // with the block above
    qreal gap = 0;                   // to the block above, in parts of `em`
    bool continues = false;          // the block above, of which it is a part
    bool goesOn = false;             // in the block below
    QStringList widestCells = {};    // of the columns of a table that stands in several blocks

    bool isRule() const { return block.kind == ReplyBlock::Rule; }
    bool isCode() const { return block.kind == ReplyBlock::Code; }
    // Shown without the markers and bars of what it stands in, in the place beside them.
    bool isWide() const { return isCode() || block.kind == ReplyBlock::Table || block.kind == ReplyBlock::Formula; }
    bool mayScroll() const
    {
        return isWide() || std::ranges::any_of(
                               block.pieces, [](const ReplyPiece &piece) { return piece.kind == ReplyPiece::Formula; });
    }
    Q_INVOKABLE qreal gapAt(int em) const
    {
        const bool sharesBorder = continues && block.kind == ReplyBlock::Table;
        return sharesBorder ? -2 : qRound(gap * em);
    }
    Q_INVOKABLE qreal indentAt(int em) const { return frameAt(int(block.frames.size()), em); }
    qreal frameAt(int frame, int em) const; // the left edge of what it stands in
    bool operator==(const ShownBlock &) const = default;
};

// The icon of a choice, "[x]".
QString choiceIcon(const QString &choice);

bool holdsKanji(const ReplyPieces &pieces);    // that may have readings
QString textAsWide(const ReplyPieces &pieces); // as with its readings
QList<ShownBlock> shownBlocks(const QList<ReplyBlock> &blocks, bool withReadings);
