#include "app/domain/chat/inline_readings.h"

#include <QTest>

using namespace Qt::StringLiterals;

class InlineReadingsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void removesReadings_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("expected");
        const auto row = [](const char *name, const char *text, const char *expected) {
            QTest::newRow(name) << QString::fromUtf8(text) << QString::fromUtf8(expected);
        };
        row("brackets of both widths", "食べる(たべる)と飲む （のむ）。", "食べると飲む。");
        row("with romaji", "東京(とうきょう / Tōkyō)です", "東京です");
        row("in bold", "**食べる**(たべる)", "**食べる**");
        row("kana alone", "すし(すし)", "すし(すし)");
        row("a translation", "食べる(to eat)", "食べる(to eat)");
        row("in code", "`食べる(たべる)` 食べる(たべる)", "`食べる(たべる)` 食べる");
        row("in fenced code", "```\n犬`(いぬ)\n``` 犬(いぬ)", "```\n犬`(いぬ)\n``` 犬");
        row("code without an end", "``` 犬(いぬ)", "``` 犬");
        row("in the target of a link", "[犬](https://a.jp/犬(いぬ) 犬(いぬ)", "[犬](https://a.jp/犬(いぬ) 犬");
    }
    void removesReadings()
    {
        QFETCH(QString, text);
        QTEST(withoutGeneratedPronunciations(text), "expected");
    }

    void removesOnlyWhatIsShownAnyway()
    {
        const QString text = u"食べ物(たべもの)と犬(いぬ)と寿司(すし)"_s;
        const QList<TextRange> shown{{0, 1}, {2, 3}, {10, 11}}; // 食 and 物, and 犬
        QCOMPARE(text.mid(10, 1), u"犬"_s);
        QCOMPARE(withoutRedundantReadings(text, shown), u"食べ物と犬と寿司(すし)"_s);
        QCOMPARE(withoutRedundantReadings(text, shown.mid(1)), u"食べ物(たべもの)と犬と寿司(すし)"_s);
    }
};

QTEST_GUILESS_MAIN(InlineReadingsTest)
#include "inline_readings_test.moc"
