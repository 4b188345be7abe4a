#include "platform/recognition/tesseract/ink.h"

#include <QPainter>

#include <algorithm>
#include <array>

using Histogram = std::array<qint64, 256>;

static Histogram histogramOf(const QImage &picture)
{
    Histogram histogram{};
    for (int y = 0; y < picture.height(); ++y) {
        const uchar *line = picture.constScanLine(y);
        std::for_each(line, line + picture.width(), [&](uchar value) { ++histogram[value]; });
    }
    return histogram;
}

static uchar medianOf(const QImage &picture)
{
    const Histogram histogram = histogramOf(picture);
    qint64 left = qint64(picture.width()) * picture.height() / 2;
    int value = 0;
    while (value < 255 && (left -= histogram[value]) > 0)
        ++value;
    return uchar(value);
}

// Where the two groups of values differ most (Otsu).
static uchar thresholdOf(const QImage &picture)
{
    const Histogram histogram = histogramOf(picture);
    double total = 0, sum = 0;
    for (int value = 0; value < 256; ++value) {
        total += double(histogram[value]);
        sum += double(histogram[value]) * value;
    }
    double darker = 0, darkerSum = 0, widest = 0;
    uchar threshold = 127;
    for (int value = 0; value < 255; ++value) {
        darker += double(histogram[value]);
        darkerSum += double(histogram[value]) * value;
        const double lighter = total - darker;
        if (darker == 0 || lighter == 0)
            continue;
        const double apart = darkerSum / darker - (sum - darkerSum) / lighter;
        if (const double width = darker * lighter * apart * apart; width > widest) {
            widest = width;
            threshold = uchar(value);
        }
    }
    return threshold;
}

QImage darkOnLight(const QImage &picture)
{
    QImage result = picture;
    if (medianOf(picture) < 128)
        result.invertPixels();
    return result;
}

QImage nearWhiteAsInk(const QImage &picture)
{
    static constexpr uchar nearWhite = 225;
    QImage result(picture.size(), QImage::Format_Grayscale8);
    for (int y = 0; y < picture.height(); ++y) {
        const uchar *line = picture.constScanLine(y);
        std::transform(line, line + picture.width(), result.scanLine(y),
                       [](uchar value) { return value >= nearWhite ? uchar(0) : uchar(255); });
    }
    return result;
}

QList<InkRow> rowsOfInk(const QImage &picture)
{
    const uchar threshold = thresholdOf(picture);
    QList<InkRow> rows;
    bool within = false;
    for (int y = 0; y < picture.height(); ++y) {
        const uchar *line = picture.constScanLine(y);
        const bool ink = std::any_of(line, line + picture.width(), [=](uchar value) { return value <= threshold; });
        if (ink && !within)
            rows.append({y, 0});
        if (ink)
            ++rows.last().height;
        within = ink;
    }
    return rows;
}

void blankFurigana(QImage &picture, QList<InkRow> &rows)
{
    const uchar paper = medianOf(picture);
    for (qsizetype i = rows.size() - 2; i >= 0; --i) {
        const InkRow row = rows[i], below = rows[i + 1];
        if (row.height > 0.6 * below.height || below.top - row.bottom() > 0.4 * below.height)
            continue;
        for (int y = std::max(0, row.top - 1); y <= row.bottom(); ++y)
            std::fill_n(picture.scanLine(y), picture.width(), paper);
        rows.removeAt(i);
    }
}
