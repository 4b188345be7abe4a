#include "platform/recognition/small_letters.h"

#include "tests/support/dialogues.h"
#include "tests/support/handwriting.h"

#include <QPainter>
#include <QTest>

// The recognizer of this system, as choosy as that of Windows.
class ChoosyRecognizer
{
public:
    ChoosyRecognizer() : m_recognizer(loadTextRecognizer()) {}

    QList<RecognizedLine> read(const QImage &picture)
    {
        static constexpr int smallestPicture = 40, smallestLetter = 14;
        largestPicture = std::max({largestPicture, picture.width(), picture.height()});
        if (std::min(picture.width(), picture.height()) < smallestPicture)
            return {};
        QList<RecognizedLine> lines = m_recognizer->recognize(picture, false);
        lines.removeIf([](const RecognizedLine &line) {
            return QString(line.text).remove(u' ').size() < 2 || line.words.first().box.height() < smallestLetter;
        });
        return lines;
    }
    Reader reader()
    {
        return [this](const QImage &picture) { return read(picture); };
    }

    int largestPicture = 0;

private:
    const std::unique_ptr<TextRecognizer> m_recognizer;
};

class SmallLettersTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // As a learner marks one on the screen.
    void readsALineWithNothingAround_data()
    {
        QTest::addColumn<int>("pixels");
        for (const int pixels : {12, 16, 20, 24})
            QTest::addRow("%d", pixels) << pixels;
    }
    void readsALineWithNothingAround()
    {
        QFETCH(int, pixels);
        const Dialogue shown = dialogue(DialogueKind::Plain, pixels, 0);
        const QRect place(pixels / 2, pixels / 2, shown.picture.width() - pixels, pixels * 7 / 5);
        const QImage picture = shown.picture.copy(place);
        QVERIFY(m_recognizer.read(picture).isEmpty());

        const auto lines = readEnlarged(picture, largestSide, m_recognizer.reader());
        QCOMPARE(lines.size(), 1);
        QCOMPARE(wrongCharacters(lines[0].text, shown.text.section(u'\n', 0, 0)), 0);
        for (const RecognizedWord &word : lines[0].words) {
            QVERIFY(QRectF(picture.rect()).adjusted(-2, -2, 2, 2).contains(word.box));
            QVERIFY(word.box.height() > 0.5 * pixels);
        }
    }

    void givesNoLargerPictureThanCanBeRead()
    {
        QImage page(largestSide, 30, QImage::Format_RGB32);
        page.fill(Qt::white);
        readEnlarged(page, largestSide, m_recognizer.reader());
        QImage line(1200, 70, QImage::Format_RGB32);
        line.fill(Qt::white);
        QPainter(&line).fillRect(32, 32, 1136, 4, Qt::black);
        readHandwriting(line, largestSide, m_recognizer.reader());
        QCOMPARE(m_recognizer.largestPicture, largestSide);
    }

    void readsHandwriting()
    {
        int right = 0, written = 0;
        QStringList wrong;
        for (int i = 0; i < wordsToWrite().size(); i += 3) {
            const QString word = wordsToWrite()[i];
            const QString read = readHandwriting(handwritten(word, 0), largestSide, m_recognizer.reader());
            ++written;
            right += read == word;
            if (read != word)
                wrong << word + u'/' + read;
        }
        QVERIFY2(right >= 0.75 * written, qPrintable(wrong.join(u' ')));

        QImage empty(67, 67, QImage::Format_RGB32);
        empty.fill(Qt::white);
        QCOMPARE(readHandwriting(empty, largestSide, m_recognizer.reader()), QString());
    }

private:
    static constexpr int largestSide = 2600;
    ChoosyRecognizer m_recognizer;
};

QTEST_MAIN(SmallLettersTest)
#include "small_letters_test.moc"
