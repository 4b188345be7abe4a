#include "runner/bridge/outcome.h"
#include "runner/bridge/text_assembly.h"

#include <QTest>

#include <ctime>

static RecognizedWord word(const QString &text, double x, double y, double width, double height)
{
    return {text, {x, y, width, height}};
}

static RecognizedLine line(const QList<RecognizedWord> &words)
{
    QStringList texts;
    for (const RecognizedWord &word : words)
        texts << word.text;
    return {texts.join(u' '), words};
}

class TextAssemblyTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void leavesOutSpacesBetweenJapaneseCharacters_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("collapsed");
        QTest::newRow("kanji") << u"日 本 語"_s << u"日本語"_s;
        QTest::newRow("full stop") << u"猫 。 「 犬"_s << u"猫。「犬"_s;
        QTest::newRow("Latin between") << u"日  TV \u3000 本"_s << u"日 TV 本"_s;
        QTest::newRow("around") << u"\t猫 \n"_s << u"猫"_s;
        QTest::newRow("lines") << u"ゲーム\nスタート"_s << u"ゲームスタート"_s;
        QTest::newRow("blank") << u" \n"_s << QString();
    }
    void leavesOutSpacesBetweenJapaneseCharacters()
    {
        QFETCH(const QString, text);
        QTEST(collapseWhitespace(text), "collapsed");
    }

    void comparesOnlyJapaneseLines()
    {
        QCOMPARE(japaneseLinesOnly(u"HP 120\n猫 がいる\n12:05"_s), u"猫がいる"_s);
        QCOMPARE(japaneseLinesOnly(u"GAME  OVER\n12"_s), u"GAME OVER 12"_s);
    }

    void leavesOutReadingAids_data()
    {
        QTest::addColumn<QList<RecognizedLine>>("lines");
        QTest::addColumn<QStringList>("texts");
        const auto kanji = word(u"漢字"_s, 0, 20, 80, 40);
        const auto line1 = line({kanji, word(u"だ"_s, 85, 20, 40, 40)});
        const auto row = [&](const char *name, const RecognizedWord &small, bool isLeftOut) {
            const QStringList texts = isLeftOut ? QStringList{u"漢字だ"_s} : QStringList{small.text, u"漢字だ"_s};
            QTest::newRow(name) << QList{line({small}), line1} << texts;
        };
        row("right above", word(u"かんじ"_s, 5, 4, 70, 14), true);
        row("with a long vowel", word(u"カンー"_s, 5, 4, 70, 14), true);
        row("large", word(u"かんじ"_s, 5, -10, 70, 25), false);
        row("far above", word(u"かんじ"_s, 5, -20, 70, 14), false);
        row("beside", word(u"かんじ"_s, 100, 4, 70, 14), false);
        row("below", word(u"かんじ"_s, 5, 62, 70, 14), false);
        row("with a kanji", word(u"感じ"_s, 5, 4, 70, 14), false);
        row("without a place", word(u"かんじ"_s, 5, qQNaN(), 70, 14), false);

        QTest::newRow("in the same line")
            << QList{line({word(u"かんじ"_s, 5, 4, 70, 14), kanji, word(u"だ"_s, 85, 20, 40, 40)})}
            << QStringList{u"漢字だ"_s};
        QTest::newRow("over two words") << QList{line({word(u"にほんご"_s, 30, 5, 60, 14),
                                                       word(u"日本"_s, 0, 20, 40, 40), word(u"語"_s, 70, 20, 40, 40)})}
                                        << QStringList{u"日本語"_s};
        QTest::newRow("lines without words")
            << QList<RecognizedLine>{{u"猫 が"_s, {}}, {u" "_s, {}}} << QStringList{u"猫が"_s};
    }
    void leavesOutReadingAids()
    {
        QFETCH(const QList<RecognizedLine>, lines);
        QTEST(assembledLines(lines, true), "texts");
    }

    void leavesThemOutOfScansToo()
    {
        const QList lines{line({word(u"かん"_s, 5, 4, 30, 14), word(u"じ"_s, 40, 4, 14, 14)}),
                          line({word(u"漢"_s, 0, 20, 40, 40), word(u"字"_s, 40, 20, 40, 40)})};
        QCOMPARE(assembledLines(lines, false), QStringList{u"漢 字"_s});
    }

    void refusesTooMuchText()
    {
        const auto codeOf = [](qsizetype lines, qsizetype length) {
            return outcomeOf(QList<RecognizedLine>(lines, {QString(length, u'猫'), {}}), true).code;
        };
        QCOMPARE(codeOf(1000, 9), u"recognized"_s);
        QCOMPARE(codeOf(1001, 1), u"ocr_text_too_long"_s);
        QCOMPARE(codeOf(1, 9'999), u"recognized"_s);
        QCOMPARE(codeOf(1, 10'000), u"ocr_text_too_long"_s);
        QCOMPARE(codeOf(1001, 0), u"no_text"_s);
    }

    void isQuickWithAFullPage()
    {
        QList<RecognizedLine> lines;
        for (int y = 0; y < 90; ++y) {
            QList<RecognizedWord> words;
            for (int x = 0; x < 50; ++x)
                words << word(x % 2 ? u"字"_s : u"か"_s, x * 30, y * 40, 20, 20);
            lines << line(words);
        }
        const std::clock_t before = std::clock(); // other programs may keep the machine busy
        QCOMPARE(assembledLines(lines, true).size(), 90);
        const std::clock_t worked = (std::clock() - before) * 1000 / CLOCKS_PER_SEC;
        QVERIFY2(worked < 2000, qPrintable(QString::number(worked)));
    }
};

QTEST_GUILESS_MAIN(TextAssemblyTest)
#include "text_assembly_test.moc"
