#include "tests/support/dialogues.h"

#include "platform/desktop/assets.h"
#include "tests/support/source_path.h"

#include <QFile>
#include <QFontDatabase>
#include <QPainter>
#include <QPainterPath>
#include <QRandomGenerator>
#include <QRegularExpression>

const QList<Sentence> &sentences()
{
    static const QList<Sentence> all = [] {
        QFile file(sourcePath(u"tests/support/sentences.txt"_s));
        if (!file.open(QIODevice::ReadOnly))
            qFatal("%s is missing", qPrintable(file.fileName()));
        QList<Sentence> result;
        for (const QString &line : QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts))
            result.append({line.section(u'\t', 0, 0), line.section(u'\t', 1)});
        return result;
    }();
    return all;
}

QFont dialogueFont(int pixels, bool bold)
{
    static const QString family = [] {
        const int id = QFontDatabase::addApplicationFont(assetPath(u"fonts/PretendardJP-Medium.otf"_s));
        QFontDatabase::addApplicationFont(assetPath(u"fonts/PretendardJP-Bold.otf"_s));
        return QFontDatabase::applicationFontFamilies(id).value(0);
    }();
    QFont font(family);
    font.setPixelSize(pixels);
    font.setWeight(bold ? QFont::Bold : QFont::Medium);
    return font;
}

static QFont fontOf(const QString &family, int pixels, bool bold = false)
{
    QFont font = dialogueFont(pixels, bold);
    if (!family.isEmpty()) {
        font.setFamily(family);
        font.setWeight(QFont::Normal);
    }
    return font;
}

// A town under the sky, with hard edges and soft ones.
static void paintScene(QPainter &painter, const QRect &area, QRandomGenerator &random)
{
    QLinearGradient sky(area.topLeft(), area.bottomLeft());
    const int hue = random.bounded(360);
    sky.setColorAt(0, QColor::fromHsv(hue, 120, 90 + random.bounded(110)));
    sky.setColorAt(1, QColor::fromHsv((hue + 40) % 360, 90, 130 + random.bounded(90)));
    painter.fillRect(area, sky);
    painter.setPen(Qt::NoPen);
    for (int i = 0; i < 12; ++i) {
        const int width = area.width() / 14 + random.bounded(area.width() / 6);
        const QRect house(random.bounded(area.width()), area.height() / 4 + random.bounded(area.height() / 2), width,
                          area.height());
        painter.setBrush(QColor::fromHsv(random.bounded(360), 60, 50 + random.bounded(140)));
        painter.drawRect(house);
        painter.setBrush(QColor::fromHsv(50, 80, 100 + random.bounded(110)));
        for (int x = house.left() + 6; x < house.right() - 8; x += 18)
            painter.drawRect(x, house.top() + 8, 7, 10);
    }
    for (int i = 0; i < 8; ++i) {
        painter.setBrush(QColor::fromHsv(random.bounded(360), 90, 140 + random.bounded(80), 90));
        painter.drawEllipse(QPoint(random.bounded(area.width()), random.bounded(area.height())),
                            20 + random.bounded(90), 15 + random.bounded(50));
    }
}

static void paintBox(QPainter &painter, const QRect &area, QColor fill, QColor border)
{
    painter.setPen(QPen(border, 2));
    painter.setBrush(fill);
    painter.drawRoundedRect(area.adjusted(4, 4, -5, -5), 8, 8);
}

// Paints the background of a text and says in which colour it is written.
static QColor paintBackground(QPainter &painter, const QRect &area, DialogueKind kind, int number,
                              QRandomGenerator &random)
{
    const QColor white(0xf4, 0xf4, 0xf0);
    const auto paintBoxOverScene = [&](const QColor &fill) {
        paintScene(painter, area, random);
        paintBox(painter, area, fill, QColor(190, 200, 230));
        return white;
    };
    switch (kind) {
    case DialogueKind::Outlined:
        paintScene(painter, area, random);
        return Qt::white;
    case DialogueKind::DarkBox:
        return paintBoxOverScene(QColor(14, 16, 30));
    case DialogueKind::ColouredBox:
        return paintBoxOverScene(QColor::fromHsv(random.bounded(360), 170, 110));
    case DialogueKind::SeeThroughBox:
        return paintBoxOverScene(QColor(8, 10, 20, 150));
    case DialogueKind::LightBox:
        paintBoxOverScene(QColor(0xf4, 0xee, 0xdc));
        return {0x30, 0x28, 0x24};
    default:
        break;
    }
    switch (number % 3) {
    case 0:
        painter.fillRect(area, QColor(0xf7, 0xf3, 0xea));
        return {0x2b, 0x26, 0x22};
    case 1:
        paintScene(painter, area, random);
        paintBox(painter, area, QColor(12, 16, 34, 215), QColor(190, 200, 230));
        return white;
    default:
        paintScene(painter, area, random);
        paintBox(painter, area, QColor(255, 255, 255, 225), QColor(70, 80, 120));
        return {0x20, 0x24, 0x38};
    }
}

static void writeLetters(QPainter &painter, QPointF baseline, const QFont &font, const QString &text, bool outlined)
{
    if (!outlined) {
        painter.setFont(font);
        painter.drawText(baseline, text);
        return;
    }
    QPainterPath letters;
    letters.addText(baseline, font, text);
    painter.strokePath(letters,
                       QPen(QColor(18, 18, 24), font.pixelSize() / 7.0, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.fillPath(letters, Qt::white);
}

// Small kana over each run of kanji, in the middle of it.
static void writeFurigana(QPainter &painter, QPointF baseline, const QFont &font, const Sentence &sentence)
{
    static const QRegularExpression kanji(u"[\\x{3400}-\\x{9fff}々]+"_s);
    QString pattern;
    qsizetype end = 0;
    QList<QRegularExpressionMatch> runs;
    for (const QRegularExpressionMatch &run : kanji.globalMatch(sentence.text)) {
        pattern += QRegularExpression::escape(sentence.text.mid(end, run.capturedStart() - end)) + u"(.+?)"_s;
        end = run.capturedEnd();
        runs.append(run);
    }
    pattern += QRegularExpression::escape(sentence.text.mid(end));
    const auto readings = QRegularExpression(QRegularExpression::anchoredPattern(pattern)).match(sentence.reading);
    QFont small = font;
    small.setPixelSize(qRound(font.pixelSize() * 0.45));
    painter.setFont(small);
    const QFontMetricsF wide(font);
    for (int i = 0; i < runs.size(); ++i) {
        const double left = wide.horizontalAdvance(sentence.text.left(runs[i].capturedStart()));
        const double width = wide.horizontalAdvance(runs[i].captured());
        const QString reading = readings.captured(i + 1);
        const double x = left + (width - QFontMetricsF(small).horizontalAdvance(reading)) / 2;
        painter.drawText(baseline + QPointF(qMax(0.0, x), -font.pixelSize() * 0.92), reading);
    }
}

// From top to bottom: marks that follow the line are turned, small ones stand in the upper right of their square.
static void writeDown(QPainter &painter, QPointF top, const QFont &font, const QString &text)
{
    const double size = font.pixelSize();
    painter.setFont(font);
    for (const QChar letter : text) {
        const QRectF square(top.x(), top.y(), size, size);
        painter.save();
        painter.translate(square.center());
        if (u"ー〜～…「」『』（）―"_s.contains(letter))
            painter.rotate(90);
        else if (u"、。"_s.contains(letter))
            painter.translate(size * 0.6, -size * 0.6);
        else if (u"ぁぃぅぇぉっゃゅょァィゥェォッャュョ"_s.contains(letter))
            painter.translate(size * 0.1, -size * 0.1);
        painter.drawText(QRectF(-size, -size, 2 * size, 2 * size), Qt::AlignCenter, letter);
        painter.restore();
        top.ry() += size * 1.04;
    }
}

Dialogue dialogue(DialogueKind kind, int pixels, int number, const QString &family)
{
    QRandomGenerator random(quint32(number * 97 + pixels * 7 + int(kind)));
    const auto next = [&] { return sentences()[random.bounded(sentences().size())]; };
    const QList<Sentence> lines{next(), next()};
    const QFont font = fontOf(family, pixels, number % 2 || kind == DialogueKind::Outlined);
    double longest = 0;
    for (const Sentence &line : lines)
        longest = qMax(longest, kind == DialogueKind::Vertical ? pixels * 1.04 * line.text.size()
                                                               : QFontMetricsF(font).horizontalAdvance(line.text));
    const double pitch = pixels * (kind == DialogueKind::Furigana ? 1.9 : 1.5);
    const QSizeF size(longest + 2 * pixels, pitch * lines.size() + pixels);
    QImage picture((kind == DialogueKind::Vertical ? size.transposed() : size).toSize(), QImage::Format_RGB32);

    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor ink = paintBackground(painter, picture.rect(), kind, number, random);
    QStringList text;
    for (const Sentence &line : lines) {
        painter.setPen(ink);
        const double along = pitch * double(text.size() + 1);
        const QPointF baseline(pixels, along + pixels * 0.1);
        if (kind == DialogueKind::Vertical)
            writeDown(painter, {picture.width() - along - pixels * 0.3, double(pixels)}, font, line.text);
        else
            writeLetters(painter, baseline, font, line.text, kind == DialogueKind::Outlined);
        if (kind == DialogueKind::Furigana)
            writeFurigana(painter, baseline, font, line);
        text.append(line.text);
    }
    return {picture, text.join(u'\n')};
}

QImage pictureWithoutText(int number)
{
    QRandomGenerator random(quint32(number * 31 + 7));
    QImage picture(1100, 200, QImage::Format_RGB32);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    if (number % 3 == 0)
        paintScene(painter, picture.rect(), random);
    else
        paintBackground(painter, picture.rect(), DialogueKind::Plain, number, random);
    return picture;
}

const QStringList &exclamations()
{
    static const QStringList texts =
        u"うう ええ え？ おい えっ？ うーん 元気？ 行こう！ はあ… ねえ 待って！ 言う 三日 一人 六月 空 六 一 三 犬 五 猫 心 水"_s
            .split(u' ');
    return texts;
}

QImage exclamation(const QString &text, int pixels, const QString &family)
{
    QImage picture(600, 4 * pixels, QImage::Format_RGB32);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillRect(picture.rect(), QColor(20, 24, 40));
    paintBox(painter, picture.rect(), QColor(12, 16, 34), QColor(190, 200, 230));
    painter.setPen(QColor(0xf4, 0xf4, 0xf0));
    writeLetters(painter, QPointF(pixels, 2 * pixels), fontOf(family, pixels), text, false);
    return picture;
}

int wrongCharacters(const QString &read, const QString &written)
{
    static const QRegularExpression spaces(u"\\s+"_s);
    const QString a = read.normalized(QString::NormalizationForm_KC).remove(spaces);
    const QString b = written.normalized(QString::NormalizationForm_KC).remove(spaces);
    QList<int> row(b.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (qsizetype i = 0; i < a.size(); ++i) {
        int diagonal = std::exchange(row[0], int(i) + 1);
        for (qsizetype j = 0; j < b.size(); ++j) {
            const int changed = diagonal + (a[i] != b[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({changed, row[j] + 1, diagonal + 1});
        }
    }
    return row.last();
}
