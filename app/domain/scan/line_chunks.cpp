#include "app/domain/scan/line_chunks.h"

#include <QRegularExpression>

static constexpr qsizetype longestChunk = 200;

QStringList chunkForSegmentation(const QString &text)
{
    static const QRegularExpression lineBreak(QStringLiteral("\r\n|\r|\n"));
    QStringList chunks;
    QString packed;
    const auto endChunk = [&] {
        if (!packed.isEmpty())
            chunks.append(std::exchange(packed, {}));
    };
    for (QStringView line : QStringView(text).split(lineBreak, Qt::SkipEmptyParts)) {
        while (line.size() > longestChunk) {
            endChunk();
            const qsizetype cut = line[longestChunk].isLowSurrogate() ? longestChunk - 1 : longestChunk;
            chunks.append(line.first(cut).toString());
            line = line.sliced(cut);
        }
        if (packed.size() + 1 + line.size() > longestChunk)
            endChunk();
        if (!packed.isEmpty())
            packed += u'\n';
        packed += line;
    }
    endChunk();
    return chunks;
}
