#include "platform/recognition/tesseract/ink.h"

#include <QPainter>

#include <algorithm>
#include <vector>

static constexpr int connected = 8; // diagonally, too
static constexpr uint white = 255;

static Pix *mutablePix(const Pix &pix)
{
    return const_cast<Pix *>(&pix); // Leptonica knows no const
}

PixPointer greyOf(const QImage &picture)
{
    QImage grey = picture;
    if (picture.hasAlphaChannel()) {
        grey = QImage(picture.size(), QImage::Format_RGB32);
        grey.fill(Qt::white);
        QPainter(&grey).drawImage(0, 0, picture);
    }
    grey = grey.convertToFormat(QImage::Format_Grayscale8);
    PixPointer pix(pixCreate(grey.width(), grey.height(), 8));
    for (int y = 0; y < grey.height(); ++y)
        std::copy_n(grey.constScanLine(y), grey.width(),
                    reinterpret_cast<uchar *>(pixGetData(pix.get()) + qsizetype(y) * pixGetWpl(pix.get())));
    pixEndianByteSwap(pix.get()); // Leptonica keeps the first pixel in the highest byte of a word
    return pix;
}

PixPointer cutOut(const Pix &picture, const QRect &area)
{
    Box *box = boxCreate(area.x(), area.y(), area.width(), area.height());
    PixPointer part(pixClipRectangle(mutablePix(picture), box, nullptr));
    boxDestroy(&box);
    return part;
}

static uint medianOf(const Pix &picture)
{
    l_uint32 median = 0;
    pixGetRankValue(mutablePix(picture), 1, 0.5, &median);
    return median;
}

bool isMostlyDark(const Pix &picture) { return medianOf(picture) < 128; }

bool hasEvenPaper(const Pix &picture)
{
    constexpr int shades = 24;
    const int paper = int(medianOf(picture));
    Numa *histogram = pixGetGrayHistogram(mutablePix(picture), 1);
    float all = 0, even = 0;
    numaGetSum(histogram, &all);
    numaGetSumOnInterval(histogram, std::max(0, paper - shades), std::min(255, paper + shades), &even);
    numaDestroy(&histogram);
    return even > 0.6F * all;
}

PixPointer inverted(const Pix &picture) { return PixPointer(pixInvert(nullptr, mutablePix(picture))); }

PixPointer evenlyLit(const Pix &picture)
{
    PixPointer result(pixBackgroundNormSimple(mutablePix(picture), nullptr, nullptr));
    return result ? std::move(result) : PixPointer(pixCopy(nullptr, mutablePix(picture))); // a tiny one
}

PixPointer nearWhiteAsInk(const Pix &picture)
{
    PixPointer result(pixGammaTRC(nullptr, mutablePix(picture), 1, 170, 255));
    pixInvert(result.get(), result.get());
    return result;
}

PixPointer inkOf(const Pix &picture)
{
    Numa *histogram = pixGetGrayHistogram(mutablePix(picture), 1);
    int threshold = 128;
    numaSplitDistribution(histogram, 0, &threshold, nullptr, nullptr, nullptr, nullptr, nullptr);
    numaDestroy(&histogram);
    return PixPointer(pixThresholdToBinary(mutablePix(picture), threshold + 1));
}

// Each pixel of a line's length has its width in ink, and two at its edge.
int lineWidthOf(const Pix &ink)
{
    const PixPointer inner(pixErodeBrick(nullptr, mutablePix(ink), 3, 3));
    int pixels = 0, within = 0;
    pixCountPixels(mutablePix(ink), &pixels, nullptr);
    pixCountPixels(inner.get(), &within, nullptr);
    return std::max(1, 2 * pixels / std::max(1, pixels - within));
}

template <typename T>
static T inOrderAt(QList<T> values, double part, T otherwise)
{
    std::sort(values.begin(), values.end());
    return values.isEmpty() ? otherwise : values[qsizetype(double(values.size() - 1) * part + 0.5)];
}

static int usualSize(Boxa *boxes)
{
    QList<int> sizes;
    for (int i = 0; i < boxaGetCount(boxes); ++i) {
        int width = 0, height = 0;
        boxaGetBoxGeometry(boxes, i, nullptr, nullptr, &width, &height);
        if (const int size = std::max(width, height); size > 4)
            sizes.append(size);
    }
    std::sort(sizes.begin(), sizes.end());
    while (sizes.size() > 1 && sizes.last() > 6 * sizes[sizes.size() - 2])
        sizes.removeLast(); // the frame around a letter or two
    return std::max(8, inOrderAt(sizes, 0.8, 0));
}

static bool isOnePieceInEachRow(Pix *part)
{
    for (int y = 0; y < pixGetHeight(part); ++y) {
        int changes = 0;
        l_uint32 before = 0;
        for (int x = 0; x < pixGetWidth(part); ++x) {
            l_uint32 now = 0;
            pixGetPixel(part, x, y, &now);
            changes += now != before;
            before = now;
        }
        if (changes > 2)
            return false;
    }
    return true;
}

// Full and without a dent, as no letter is: a triangle, a ball, a square.
static bool isSolid(Pix *part)
{
    const int width = pixGetWidth(part), height = pixGetHeight(part);
    int pixels = 0;
    pixCountPixels(part, &pixels, nullptr);
    if (pixels < 0.45 * width * height || width > 2 * height || height > 2 * width || !isOnePieceInEachRow(part))
        return false;
    const PixPointer turned(pixRotate90(part, 1));
    return isOnePieceInEachRow(turned.get());
}

static int countIn(Boxa *parts, const QRect &area)
{
    Box *box = boxCreate(area.x(), area.y(), area.width(), area.height());
    int count = 0;
    boxaIntersectsBoxCount(parts, box, &count);
    boxDestroy(&box);
    return count;
}

// Parts of a letter have others close by.
static bool standsAlone(const QRect &part, Boxa *parts, int distance)
{
    return countIn(parts, part.adjusted(-distance, -distance, distance, distance)) == 1;
}

static int countPixels(Pix *mask)
{
    int count = 0;
    pixCountPixels(mask, &count, nullptr);
    return count;
}

// The stroke that blinks some way behind the end of the last line.
static bool isCursor(Pix *part, const QRect &place, Boxa *parts, int usual)
{
    const int thick = std::min(place.width(), place.height()), length = std::max(place.width(), place.height());
    if (thick > 0.25 * usual || length < 0.4 * usual || countPixels(part) < 0.9 * thick * length)
        return false;
    const int distance = int(0.7 * usual);
    const QRect row = place.adjusted(0, -distance / 2, 0, distance / 2);
    return countIn(parts, place.adjusted(0, 0, 0, usual)) == 1 && // or it is 一 or ー in a column
           countIn(parts, row.adjusted(-distance, 0, 100 * usual, 0)) == 1 &&
           countIn(parts, row.adjusted(-100 * usual, 0, 0, 0)) > 1;
}

// Has a place that is thicker than the stroke of any letter.
static bool isThick(Pix *part, int usual)
{
    const int thickest = std::max(8, int(0.6 * usual));
    if (std::min(pixGetWidth(part), pixGetHeight(part)) < thickest)
        return false;
    const PixPointer core(pixErodeBrick(nullptr, part, thickest, thickest));
    int isEmpty = 0;
    pixZero(core.get(), &isEmpty);
    return !isEmpty;
}

// The darker, the less a place is like most of the plate.
static PixPointer differenceFrom(Pix *plate, const Pix &picture)
{
    float shade = white;
    pixGetRankValueMasked(mutablePix(picture), plate, 0, 0, 1, 0.5, &shade, nullptr);
    const PixPointer even(pixCreateTemplate(mutablePix(picture)));
    pixSetAllArbitrary(even.get(), uint(shade));
    PixPointer difference(pixAbsDifference(mutablePix(picture), even.get()));
    pixInvert(difference.get(), difference.get());
    return difference;
}

static PixPointer aroundPlate(Pix *plate)
{
    PixPointer around(pixHolesByFilling(plate, 4));
    pixOr(around.get(), around.get(), plate);
    pixErodeBrick(around.get(), around.get(), 5, 5); // with its soft edges
    pixInvert(around.get(), around.get());
    return around;
}

// What is written on a plate of another shade, such as the chosen entry of a menu: now dark on white.
static PixPointer writingOn(Pix *plate, const QPoint &place, const Pix &picture, int usual)
{
    const QSize size(pixGetWidth(plate), pixGetHeight(plate));
    PixPointer writing = differenceFrom(plate, *cutOut(picture, {place, size}));
    const PixPointer around = aroundPlate(plate);
    pixPaintThroughMask(writing.get(), around.get(), 0, 0, white);
    const PixPointer written(pixThresholdToBinary(writing.get(), 230));
    const bool isScene = countPixels(written.get()) > 0.35 * (size.width() * size.height() - countPixels(around.get()));
    int darkest = 0;
    pixGetExtremeValue(writing.get(), 1, L_SELECT_MIN, nullptr, nullptr, nullptr, &darkest);
    if (isScene || darkest > 200)
        return nullptr;
    pixGammaTRC(writing.get(), writing.get(), 1, darkest, white);
    keepLetters(writing.get(), usual);
    return writing;
}

void keepLetters(Pix *picture, int largestUsual)
{
    std::vector<std::pair<QPoint, PixPointer>> writings;
    const PixPointer ink = inkOf(*picture), letters(pixCreateTemplate(ink.get()));
    Pixa *parts = nullptr;
    Boxa *boxes = pixConnComp(ink.get(), &parts, connected);
    const int usual = std::min(usualSize(boxes), largestUsual), largest = 4 * usual;
    Boxa *small = boxaSelectBySize(boxes, largest, largest, L_SELECT_IF_BOTH, L_SELECT_IF_LTE, nullptr);
    const bool isPhoto = boxaGetCount(boxes) > 5000; // nothing waits there, and looking around each part takes long
    for (int i = 0; i < boxaGetCount(boxes); ++i) {
        int x = 0, y = 0, width = 0, height = 0;
        boxaGetBoxGeometry(boxes, i, &x, &y, &width, &height);
        const PixPointer part(pixaGetPix(parts, i, L_CLONE));
        const bool isSign = !isPhoto && std::min(width, height) > 0.4 * usual && isSolid(part.get()) &&
                            standsAlone({x, y, width, height}, small, usual / 8);
        const bool cursor = !isPhoto && isCursor(part.get(), {x, y, width, height}, small, usual);
        const bool thick = !isPhoto && std::max(width, height) > 1.3 * usual && isThick(part.get(), usual);
        if (thick && width > 2 * usual && height > usual) {
            if (PixPointer writing = writingOn(part.get(), {x, y}, *picture, usual))
                writings.emplace_back(QPoint(x, y), std::move(writing));
        }
        if (std::max(width, height) <= largest && !isSign && !cursor && !thick)
            pixRasterop(letters.get(), x, y, width, height, PIX_SRC | PIX_DST, part.get(), 0, 0);
    }
    boxaDestroy(&small);
    boxaDestroy(&boxes);
    pixaDestroy(&parts);
    pixDilateBrick(letters.get(), letters.get(), 3, 3); // with their soft edges
    pixInvert(letters.get(), letters.get());
    pixInvert(ink.get(), ink.get());
    float paper = white;
    pixGetRankValueMasked(picture, ink.get(), 0, 0, 1, 0.5, &paper, nullptr);
    const float lightest = paper < white ? 0.93F * paper : paper; // what shines through a box is uneven
    pixGammaTRC(picture, picture, 1, 0, std::max(1, int(lightest)));
    pixPaintThroughMask(picture, letters.get(), 0, 0, white);
    for (const auto &[place, writing] : writings)
        pixRasterop(picture, place.x(), place.y(), pixGetWidth(writing.get()), pixGetHeight(writing.get()),
                    PIX_SRC & PIX_DST, writing.get(), 0, 0);
}

// Strokes one above the other that fit into a letter belong to one line, as in 三 and え.
static QList<InkRow> joined(const QList<InkRow> &strokes, int letterSize)
{
    QList<InkRow> rows;
    for (const InkRow &row : strokes) {
        if (!rows.isEmpty() && row.bottom() - rows.last().top <= 1.3 * letterSize)
            rows.last().height = row.bottom() - rows.last().top;
        else
            rows.append(row);
    }
    return rows;
}

int letterSizeIn(const Pix &picture)
{
    const PixPointer ink = inkOf(picture);
    Boxa *parts = pixConnComp(ink.get(), nullptr, connected);
    const int size = usualSize(parts);
    boxaDestroy(&parts);
    return size;
}

QList<InkRow> inkRowsOf(Numa *pixels)
{
    QList<InkRow> rows;
    bool within = false;
    for (int y = 0; y < numaGetCount(pixels); ++y) {
        int count = 0;
        numaGetIValue(pixels, y, &count);
        if (count > 0 && !within)
            rows.append({y, 0});
        if (count > 0)
            ++rows.last().height;
        within = count > 0;
    }
    numaDestroy(&pixels);
    return rows;
}

static QList<InkRow> rowsOf(const Pix &picture)
{
    const PixPointer ink = inkOf(picture);
    return inkRowsOf(pixCountPixelsByRow(ink.get(), nullptr));
}

// Furigana is misread together with what stands below it: each low row close above a higher one.
static void paintOverFurigana(Page &page)
{
    int top = 0; // of what belongs to the line below
    for (qsizetype i = page.rows.size() - 1; i >= 0; --i) {
        const InkRow row = page.rows[i];
        const int below = i + 1 < page.rows.size() ? page.rows[i + 1].height : 0;
        const bool furigana = row.height <= 0.6 * below && top - row.bottom() <= 0.4 * below;
        top = row.top;
        if (!furigana)
            continue;
        Box *box = boxCreate(0, std::max(0, row.top - 1), pixGetWidth(page.picture.get()), row.height + 2);
        pixSetInRectArbitrary(page.picture.get(), box, white);
        boxDestroy(&box);
        page.rows.removeAt(i);
    }
}

static int usualHeight(const QList<InkRow> &rows)
{
    QList<int> heights;
    for (const InkRow &row : rows)
        heights.append(row.height);
    return inOrderAt(heights, 0.5, 1);
}

// The wider ones: furigana stands close to its line.
static int gapBetween(const QList<InkRow> &rows)
{
    QList<int> gaps;
    for (qsizetype i = 1; i < rows.size(); ++i)
        gaps.append(rows[i].top - rows[i - 1].bottom());
    return inOrderAt(gaps, 0.75, 0);
}

// Lines are further apart than the letters in them. Where there is but one row, it is a line as high as its letters, or
// the columns side by side.
static bool isWrittenDown(const QList<InkRow> &rows, const QList<InkRow> &columns, int letterSize)
{
    if (rows.size() > 1 && columns.size() > 1)
        return gapBetween(columns) > gapBetween(rows);
    return usualHeight(rows) > 2 * std::max(letterSize, usualHeight(columns));
}

int Page::letterHeight() const { return std::max(letterSize, usualHeight(rows)); }

std::optional<QRect> Page::shortLine() const
{
    if (turned || rows.size() != 1)
        return {};
    const PixPointer ink = inkOf(*picture);
    Box *box = nullptr;
    pixClipToForeground(ink.get(), nullptr, &box);
    if (!box)
        return {};
    int x = 0, y = 0, width = 0, height = 0;
    boxGetGeometry(box, &x, &y, &width, &height);
    boxDestroy(&box);
    float shade = white;
    pixGetRankValueMasked(picture.get(), ink.get(), 0, 0, 1, 0.5, &shade, nullptr);
    // What stands around and behind a text is pale, cut off, larger than a letter can be, or drawn with other lines.
    const int pageWidth = pixGetWidth(picture.get()), pageHeight = pixGetHeight(picture.get());
    const int size = letterHeight(), lines = lineWidthOf(*ink);
    const bool isText = shade < 100 && x > 1 && x + width < pageWidth - 1 && width <= 5 * size && size < pageHeight &&
                        4 * lines <= size && 30 * lines >= size;
    return isText ? std::optional(QRect(x, y, width, height)) : std::nullopt;
}

Page pageOf(PixPointer picture)
{
    PixPointer turned(pixRotate90(picture.get(), -1));
    const int letterSize = letterSizeIn(*picture);
    const QList<InkRow> rows = joined(rowsOf(*picture), letterSize), columns = joined(rowsOf(*turned), letterSize);
    Page page = isWrittenDown(rows, columns, letterSize) ? Page{std::move(turned), columns, letterSize, true}
                                                         : Page{std::move(picture), rows, letterSize, false};
    paintOverFurigana(page);
    return page;
}
