#include "platform/recognition/tesseract/ink.h"
#include "platform/recognition/text_recogniser.h"

#include <QFile>
#include <QPainter>
#include <allheaders.h>
#include <tesseract/baseapi.h>
#include <tesseract/ocrclass.h>

// Of OpenMP's library, where Tesseract was built with it.
extern "C" void omp_set_max_active_levels(int levels) __attribute__((weak));

namespace {

using tesseract::RIL_TEXTLINE;
using tesseract::RIL_WORD;

enum class Direction { Across, Down };

struct Reading
{
    QList<RecognisedLine> lines;
    int confidence = -1; // of 100
};

// Letters of this height are read best.
constexpr double bestHeight = 24;
// What is read rightly is mostly above it, what is read in the wrong direction or with its outline mostly below.
constexpr int goodConfidence = 88;

QImage greyOf(const QImage &picture)
{
    if (!picture.hasAlphaChannel())
        return picture.convertToFormat(QImage::Format_Grayscale8);
    QImage onWhite(picture.size(), QImage::Format_RGB32);
    onWhite.fill(Qt::white);
    QPainter(&onWhite).drawImage(0, 0, picture);
    return onWhite.convertToFormat(QImage::Format_Grayscale8);
}

// So that columns become rows in the order in which they are read, with their furigana above them.
QImage columnsAsRows(const QImage &picture) { return picture.transformed(QTransform().rotate(-90)); }
QImage rowsAsColumns(const QImage &picture) { return picture.transformed(QTransform().rotate(90)); }

double widestGap(const QList<InkRow> &rows)
{
    int widest = 0;
    for (qsizetype i = 1; i < rows.size(); ++i)
        widest = std::max(widest, rows[i].top - rows[i - 1].bottom());
    return widest;
}

// Lines are further apart than the letters in them.
Direction likelyDirection(const QImage &picture)
{
    const QList<InkRow> rows = rowsOfInk(picture), columns = rowsOfInk(columnsAsRows(picture));
    if (rows.size() == 1 || columns.size() == 1)
        return rows.size() <= columns.size() ? Direction::Across : Direction::Down;
    return widestGap(rows) >= widestGap(columns) ? Direction::Across : Direction::Down;
}

using PixPointer = std::unique_ptr<Pix, decltype([](Pix *pix) { pixDestroy(&pix); })>;

PixPointer scaled(const QImage &picture, double scale)
{
    const PixPointer pix(pixCreate(picture.width(), picture.height(), 8));
    for (int y = 0; y < picture.height(); ++y)
        std::memcpy(pixGetData(pix.get()) + qsizetype(y) * pixGetWpl(pix.get()), picture.constScanLine(y),
                    size_t(picture.width()));
    pixEndianByteSwap(pix.get()); // it keeps the first pixel in the highest byte of a word
    return PixPointer(pixScaleGeneral(pix.get(), float(scale), float(scale), 0, 0));
}

double letterHeight(const QList<InkRow> &rows)
{
    QList<int> heights;
    for (const InkRow &row : rows)
        heights.append(row.height);
    std::sort(heights.begin(), heights.end());
    return heights.value(heights.size() / 2, int(bestHeight));
}

class TesseractRecogniser final : public TextRecogniser
{
public:
    bool load(const QByteArray &folder)
    {
        return load(m_across, folder, "jpn", tesseract::PSM_SINGLE_BLOCK) &&
               load(m_down, folder, "jpn_vert", tesseract::PSM_SINGLE_BLOCK_VERT_TEXT);
    }

    int largestSide() const override { return 16384; }

    QList<RecognisedLine> recognise(const QImage &picture, const StopFlag &stop) override
    {
        const QImage grey = greyOf(picture);
        const QImage plain = darkOnLight(grey);
        const Direction likely = likelyDirection(plain);
        const Direction other = likely == Direction::Across ? Direction::Down : Direction::Across;
        Reading best;
        const auto attempt = [&](const QImage &ink, Direction direction) {
            if (best.confidence >= goodConfidence)
                return;
            if (Reading reading = read(ink, direction, stop); reading.confidence > best.confidence)
                best = std::move(reading);
        };
        attempt(plain, likely);
        attempt(nearWhiteAsInk(grey), Direction::Across);
        attempt(plain, other);
        return best.lines;
    }

private:
    static bool load(tesseract::TessBaseAPI &api, const QByteArray &folder, const char *model,
                     tesseract::PageSegMode mode)
    {
        if (api.Init(folder.constData(), model, tesseract::OEM_LSTM_ONLY) != 0)
            return false;
        api.SetVariable("preserve_interword_spaces", "1");
        api.SetPageSegMode(mode);
        return true;
    }

    Reading read(const QImage &picture, Direction direction, const StopFlag &stop)
    {
        const bool down = direction == Direction::Down;
        QImage ink = down ? columnsAsRows(picture) : picture;
        QList<InkRow> rows = rowsOfInk(ink);
        blankFurigana(ink, rows);
        if (down)
            ink = rowsAsColumns(ink);
        const double scale = std::clamp(bestHeight / letterHeight(rows), 0.25, 3.0);

        tesseract::TessBaseAPI &api = down ? m_down : m_across;
        api.SetImage(scaled(ink, scale).get());
        api.SetSourceResolution(300);
        tesseract::ETEXT_DESC monitor;
        monitor.cancel = [](void *flag, int) { return static_cast<const StopFlag *>(flag)->load(); };
        monitor.cancel_this = const_cast<StopFlag *>(&stop);
        const bool done = api.Recognize(&monitor) == 0;
        if (stop)
            throw ScreenFailure(ScreenFailure::Cancelled);
        if (!done)
            throw ScreenFailure(ScreenFailure::Failed);
        return {linesOf(api, direction, scale), api.MeanTextConf()};
    }

    static QList<RecognisedLine> linesOf(tesseract::TessBaseAPI &api, Direction direction, double scale)
    {
        const std::unique_ptr<tesseract::ResultIterator> place(api.GetIterator());
        if (!place || place->Empty(RIL_TEXTLINE))
            return {};
        QList<RecognisedLine> lines;
        QRectF line;
        do {
            if (place->IsAtBeginningOf(RIL_TEXTLINE)) {
                lines.append({textAt(*place, RIL_TEXTLINE), {}});
                line = boxAt(*place, RIL_TEXTLINE, scale);
            }
            addWord(lines.last().words, {textAt(*place, RIL_WORD), boxAt(*place, RIL_WORD, scale)}, line, direction);
        } while (place->Next(RIL_WORD));
        return lines;
    }

    // Only where a word begins is certain: the rest of its own box often belongs to its neighbours.
    static void addWord(QList<RecognisedWord> &words, RecognisedWord word, const QRectF &line, Direction direction)
    {
        QRectF *before = words.isEmpty() ? nullptr : &words.last().box;
        if (direction == Direction::Across) {
            word.box = {word.box.x(), line.y(), word.box.width(), line.height()};
            if (before)
                before->setRight(std::clamp(word.box.left(), before->left(), before->right()));
        } else {
            word.box = {line.x(), word.box.y(), line.width(), word.box.height()};
            if (before)
                before->setBottom(std::clamp(word.box.top(), before->top(), before->bottom()));
        }
        words.append(std::move(word));
    }

    static QString textAt(const tesseract::ResultIterator &place, tesseract::PageIteratorLevel level)
    {
        const std::unique_ptr<char[]> text(place.GetUTF8Text(level));
        return QString::fromUtf8(text.get()).trimmed();
    }

    static QRectF boxAt(const tesseract::ResultIterator &place, tesseract::PageIteratorLevel level, double scale)
    {
        int left = 0, top = 0, right = 0, bottom = 0;
        place.BoundingBox(level, &left, &top, &right, &bottom);
        return {left / scale, top / scale, (right - left) / scale, (bottom - top) / scale};
    }

    tesseract::TessBaseAPI m_across;
    tesseract::TessBaseAPI m_down;
};

} // namespace

extern "C" Q_DECL_EXPORT TextRecogniser *createTextRecogniser(const QString &folder)
{
    // Its threads wait for each other in loops: while a game uses the processor, two lines then take ten seconds.
    if (omp_set_max_active_levels)
        omp_set_max_active_levels(0);
    auto recogniser = std::make_unique<TesseractRecogniser>();
    return recogniser->load(QFile::encodeName(folder)) ? recogniser.release() : nullptr;
}
