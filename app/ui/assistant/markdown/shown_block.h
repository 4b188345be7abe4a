#pragma once
#include "app/domain/chat/markdown/reply_blocks.h"

#include <QVariant>
#include <QtQmlIntegration>

namespace ReplyBlockKind {
Q_NAMESPACE
QML_ELEMENT
enum Kind { Paragraph, Heading, Code, Table, Formula, Rule }; // as ReplyBlock::Kind
Q_ENUM_NS(Kind)
} // namespace ReplyBlockKind

// A block of a reply as its item draws it. Lengths are in parts of the text's size.
class ShownBlock
{
    Q_GADGET
    QML_VALUE_TYPE(shownBlock)
    Q_PROPERTY(int kind READ kind CONSTANT)
    Q_PROPERTY(int level READ level CONSTANT)
    Q_PROPERTY(QVariantList frames READ frames CONSTANT) // {isQuote, goesOn, marker, icon, x}
    Q_PROPERTY(qreal indent READ indent CONSTANT)
    Q_PROPERTY(qreal gap MEMBER gap CONSTANT) // above it
public:
    int id = 0; // its place in the reply
    ReplyBlock block;
    qreal gap = 0;
    int sharedFrames = 0;            // with the block above
    bool hasRoomForReadings = false; // so that they can come later without moving the lines

    int kind() const { return block.kind; }
    int level() const { return block.level; }
    QVariantList frames() const;
    qreal indent() const;
    bool operator==(const ShownBlock &) const = default;
};

// The icon of a choice, "[x]".
QString choiceIcon(const QString &choice);

bool holdsKanji(const ReplyPieces &pieces); // that may have readings
QList<ShownBlock> shownBlocks(const QList<ReplyBlock> &blocks, bool withReadings);
