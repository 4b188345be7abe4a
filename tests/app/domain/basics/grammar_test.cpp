#include "app/domain/basics/conjugation.h"
#include "app/domain/basics/grammar_locale.h"

#include <QTest>

class GrammarTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void readings_data()
    {
        QTest::addColumn<QString>("reading");
        const auto add = [](const char *romaji, const char *reading) {
            QTest::newRow(romaji) << QString::fromUtf8(reading);
        };
        add("Watashi wa gakusei desu.", "わたしはがくせいです。");
        add("Sore o, mita... 3.5 desu ka?", "それを、みた…3.5ですか？");
        add("Tōkyō e, ōkii!", "とうきょうへ、おおきい！");
        add("tōi tōdai", "とおいとうだい");
        add("koko e kite", "ここへきて");
        add("neko dewa nai", "ねこではない");
        add("hon o yomu", "ほんをよむ");
        add("o namae wa", "おなまえは");
        add("onna no hito", "おんなのひと");
        add("minna de konnyaku", "みんなでこんにゃく");
        add("nihonjin", "にほんじん");
        add("Tanaka-san", "たなかさん");
        add("shin-ichi no gak-kou", "しんいちのがっこう");
        add("sen'en", "せんえん");
        add("hon ya zasshi", "ほんやざっし");
        add("koーhiー", "こーひー");
        add("  ", "");
    }
    void readings()
    {
        QFETCH(const QString, reading);
        QCOMPARE(grammarHiraganaReading(QString::fromUtf8(QTest::currentDataTag())), reading);
    }

    void chooseTheLanguage()
    {
        QCOMPARE(grammarLocalized(u"wish"_s, u"희망"_s, AppLanguage::ko), u"희망"_s);
        QCOMPARE(grammarLocalized(u"wish"_s, u"희망"_s, AppLanguage::en), u"wish"_s);
        QCOMPARE(grammarLocalized(u"wish"_s, u"  "_s, AppLanguage::ko), u"wish"_s);
        QCOMPARE(grammarDisplayTitle(u"～たい (tai)"_s, AppLanguage::ko, u"～たい (~하고 싶다)"_s),
                 u"～たい (~하고 싶다)"_s);
        QCOMPARE(grammarDisplayTitle(u"～たい (tai)"_s, AppLanguage::ko, u" "_s), u"～たい"_s);
        QCOMPARE(grammarDisplayTitle(u"～は（wa） ～が (ga）"_s, AppLanguage::en, u"주제"_s), u"～は ～が"_s);
        QCOMPARE(grammarDisplayTitle(u"行く（いく）"_s, AppLanguage::en, {}), u"行く（いく）"_s);
    }

    void levelsOfRoutes()
    {
        for (const QString &level : {u"N3"_s, u"n3"_s, u"3"_s})
            QCOMPARE(jlptLevelFromParam(level), std::optional(3));
        for (const QString &other : {u"n6"_s, u"0"_s, u""_s, u" 3"_s, u"3\n"_s, u"foundation"_s})
            QCOMPARE(jlptLevelFromParam(other), std::nullopt);
    }

    void conjugateGodanVerbs()
    {
        const auto table = godanConjugationTable();
        QCOMPARE(table.size(), 9);
        QCOMPARE(table.first(), (VerbConjugationRow{u"書く"_s, u"書きます"_s, u"書いて"_s, u"書いた"_s}));
        QCOMPARE(table.at(4), (VerbConjugationRow{u"死ぬ"_s, u"死にます"_s, u"死んで"_s, u"死んだ"_s}));
        QCOMPARE(table.last(), (VerbConjugationRow{u"取る"_s, u"取ります"_s, u"取って"_s, u"取った"_s}));
    }
};

QTEST_MAIN(GrammarTest)
#include "grammar_test.moc"
