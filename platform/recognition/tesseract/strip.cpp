#include "platform/recognition/tesseract/strip.h"

#include "platform/recognition/tesseract/ink.h"
#include "platform/recognition/tesseract/shades.h"

#include <algorithm>

// The colour between four pixels.
static QRgb colourAt(const QImage &picture, const QPointF &place)
{
    const int x = int(std::floor(place.x())), y = int(std::floor(place.y()));
    const double right = place.x() - x, below = place.y() - y;
    const auto pixel = [&](int column, int row) {
        return picture.pixel(std::clamp(column, 0, picture.width() - 1), std::clamp(row, 0, picture.height() - 1));
    };
    const QRgb corners[]{pixel(x, y), pixel(x + 1, y), pixel(x, y + 1), pixel(x + 1, y + 1)};
    const double parts[]{(1 - right) * (1 - below), right * (1 - below), (1 - right) * below, right * below};
    const auto mixed = [&](int (*colour)(QRgb)) {
        double sum = 0.5;
        for (int i = 0; i < 4; ++i)
            sum += parts[i] * colour(corners[i]);
        return int(sum);
    };
    return qRgb(mixed(qRed), mixed(qGreen), mixed(qBlue));
}

QImage stripOf(const QImage &picture, const FoundLine &line, double scale)
{
    const QSizeF size(line.length() + 2 * roomAtEnds * line.height, line.height + 2 * roomAbove * line.height);
    const QPointF corner(-roomAtEnds * line.height, -size.height() / 2);
    // Letters that aren't turned keep their pixels.
    const QPointF start = line.inPicture(corner), moved = line.isUpright() ? start.toPoint() - start : QPointF();
    QImage strip((size * scale).toSize().expandedTo({1, 1}), QImage::Format_RGB32);
    QPolygonF top;
    for (int x = 0; x < strip.width(); ++x)
        top << line.inPicture(corner + QPointF(x + 0.5, 0.5) / scale) + moved - QPointF(0.5, 0.5);
    const QPointF down = (line.inPicture({0, 1}) - line.inPicture({0, 0})) / scale;
    for (int y = 0; y < strip.height(); ++y) {
        auto *row = reinterpret_cast<QRgb *>(strip.scanLine(y));
        for (int x = 0; x < strip.width(); ++x)
            row[x] = colourAt(picture, top.at(x) + y * down);
    }
    return strip;
}

int shadeAt(double part, const Pix &picture)
{
    l_uint32 shade = 0;
    pixGetRankValue(mutablePix(picture), 1, float(part), &shade);
    return int(shade);
}

// Letters cover less of a line than what is behind them. A shadow may lie on a part of it.
bool hasLightLetters(const Pix &strip)
{
    const QRect whole = areaOf(strip);
    const int step = 3 * whole.height();
    int lighter = 0;
    for (int x = 0; x < whole.width(); x += step) {
        const PixPointer piece = cutOut(strip, QRect(x, 0, step, whole.height()) & whole);
        lighter += shadeAt(0.97, *piece) + shadeAt(0.03, *piece) - 2 * shadeAt(0.5, *piece);
    }
    return lighter > 0;
}

PixPointer onWhite(const Pix &strip)
{
    PixPointer ink = evenlyLit(strip, int(0.8 * areaOf(strip).height()));
    const int black = shadeAt(0.03, *ink), paper = int(0.88 * shadeAt(0.6, *ink));
    pixGammaTRC(ink.get(), ink.get(), 1, std::min(black, paper - 1), std::max(paper, black + 1));
    return ink;
}

PixPointer withoutScene(PixPointer ink)
{
    const PixPointer letters(pixRemoveBorderConnComps(inkOf(*ink).get(), connected));
    keepOnly(*ink, *letters);
    return ink;
}
