#include "platform/recognition/spaced_letters.h"

#include "app/native/ocr_recognizer.h"
#include "platform/channels/channels_provider.h"
#include "tests/support/scripted_bridge.h"

// As Windows reads a printed line: each letter of Japanese is a word, and boxes hold the ink alone.
static RecognizedLine readByWindows(const QString &printed)
{
    static constexpr double size = 40;
    QList<RecognizedWord> words;
    double x = 0;
    bool continues = false;
    for (const QChar letter : printed) {
        const bool isLatin = letter < u'\u3000';
        const double width = isLatin ? size / 2 : size, side = width * (u"くト"_s.contains(letter) ? 0.25 : 0.1);
        if (!letter.isSpace() && !(isLatin && continues))
            words.append({{}, {x + side, 0, 0, 0.8 * size}});
        if (!letter.isSpace()) {
            words.last().text += letter;
            words.last().box.setRight(x + width - side);
        }
        continues = isLatin && !letter.isSpace();
        x += width;
    }
    QStringList texts;
    for (const RecognizedWord &word : words)
        texts << word.text;
    return {texts.join(u' '), words};
}

class SpacedLettersTest : public QObject
{
    Q_OBJECT
    ScriptedBridge bridge;
    QStringList scanned(const QList<RecognizedLine> &lines, bool areLettersSpaced)
    {
        ProviderContainer container(
            std::vector{overrideWith(channelsProvider, [this](Ref) { return bridge.bridge->channels(); }),
                        overrideWith(spacedLettersProvider, [=](Ref) { return areLettersSpaced; })});
        const QByteArray picture = bridge.fileOf(bridge.script.pictureOf(lines))[u"bytes"_s].toByteArray();
        return waitFor(container.read(ocrRecognizerProvider)(picture));
    }

private Q_SLOTS:
    void scansWhatIsPrinted_data()
    {
        QTest::addColumn<QString>("printed");
        QTest::newRow("sentence") << u"図書館で「日本語」を勉強する。"_s;
        QTest::newRow("narrow letters") << u"トトロとくくる"_s;
        QTest::newRow("list") << u"山　川　大人　子供"_s;
        QTest::newRow("menu") << u"コーヒー　500円"_s;
        QTest::newRow("Latin and digits") << u"Tシャツは5月10日、JR線の駅でWi-Fiが"_s;
        QTest::newRow("Latin words") << u"「Good morning」"_s;
    }
    void scansWhatIsPrinted()
    {
        QFETCH(const QString, printed);
        const QList<RecognizedLine> lines = withGaps({readByWindows(printed), readByWindows(u"二行目"_s)});
        QCOMPARE(scanned(lines, true), (QStringList{printed, u"二行目"_s}));
    }

    void leavesOthersTheirBlanks() { QCOMPARE(scanned({{u"大人 子供"_s, {}}}, false), QStringList{u"大人 子供"_s}); }
};

int main(int argc, char **argv) { return runBridgeTest<QGuiApplication, SpacedLettersTest>(argc, argv); }
#include "spaced_letters_test.moc"
