#include "app/domain/basics/kana_conversion.h"
#include "app/domain/basics/romaji_input.h"

#include <QTest>

class RomajiTest : public QObject
{
    Q_OBJECT
    static QString typed(const QString &keys, bool hiraganaOnly)
    {
        QString field;
        for (const QChar key : keys)
            field = RomajiKanaFormatter{hiraganaOnly}.format(field + key);
        return field;
    }

private Q_SLOTS:
    void convertsWhileTyping_data()
    {
        QTest::addColumn<QString>("keys");
        QTest::addColumn<bool>("hiraganaOnly");
        QTest::addColumn<QString>("shown");
        const auto add = [](const char *keys, const char *shown, bool hiraganaOnly = false) {
            QTest::addRow("%s%s", keys, hiraganaOnly ? ", hiragana only" : "")
                << QString::fromUtf8(keys) << hiraganaOnly << QString::fromUtf8(shown);
        };
        add("n", "n");
        add("nn", "ん");
        add("nnn", "んn");
        add("nnnn", "んん");
        add("kan", "かn");
        add("kana", "かな");
        add("kann", "かん");
        add("kanji", "かんじ");
        add("kanyuu", "かにゅう");
        add("onna", "おんあ");
        add("onnna", "おんな");
        add("NN", "ン");
        add("KANN", "カン");
        add("nN", "ン");
        add("Nn", "ん");
        add("NN", "ん", true);
        add("KANN", "かん", true);
        add("ka", "か");
        add("A", "ア");
        add("kitte", "きって");
        add("matcha", "まっちゃ");
        add("ltu", "っ");
        add("xtu", "っ");
        add("kya", "きゃ");
        add("la", "ぁ");
        add("xa", "ぁ");
        add("A-", "アー");
        add("KO-HI-", "コーヒー");
        add("ra-menn", "らーめん", true);
        add("di", "ぢ");
        add("du", "づ");
        add("nilya", "にゃ");
        add("shinbunsha", "しんぶんしゃ");
        add("toukyoutsuushinn", "とうきょうつうしん");
        add("fairu", "ふぁいる");
        add("kak", "かk");
        add("日本go", "日本ご");
        add("カタ", "かた", true);
        add("한국 2-3", "한국 2-3");
    }
    void convertsWhileTyping()
    {
        QFETCH(QString, keys);
        QFETCH(bool, hiraganaOnly);
        QTEST(typed(keys, hiraganaOnly), "shown");
    }

    void readsTheKanaOfTheTable()
    {
        // Every syllable as it is taught, in one go.
        QCOMPARE(toKana(u"aiueo kakikukeko sashisuseso tachitsuteto naninuneno hahifuheho mamimumemo "
                        "yayuyo rarirurero wawo"_s),
                 u"あいうえお かきくけこ さしすせそ たちつてと なにぬねの はひふへほ まみむめも "
                 "やゆよ らりるれろ わを"_s);
        QCOMPARE(toKana(u"gagigugego zajizuzezo dadedo babibubebo papipupepo shashusho jajujo chachucho"_s),
                 u"がぎぐげご ざじずぜぞ だでど ばびぶべぼ ぱぴぷぺぽ しゃしゅしょ じゃじゅじょ ちゃちゅちょ"_s);
    }

    void completesPendingN()
    {
        const auto flush = [](const char *text, bool hiraganaOnly = false) {
            return flushPendingKana(QString::fromUtf8(text), hiraganaOnly);
        };
        QCOMPARE(flush("kan"), u"kaん"_s);
        QCOMPARE(flush("かn"), u"かん"_s);
        QCOMPARE(flush("かnn"), u"かnn"_s);
        QCOMPARE(flush("N"), u"ン"_s);
        QCOMPARE(flush("N", true), u"ん"_s);
        QCOMPARE(flush(""), QString());
    }

    void spellsWhatIsSearched_data()
    {
        QTest::addColumn<QString>("kana");
        const auto add = [](const char *text, const char *kana) { QTest::newRow(text) << QString::fromUtf8(kana); };
        add("taberu", "たべる");
        add("shinkansen", "しんかんせん");
        add("shinkansenn", "しんかんせん");
        add("terebi", "てれび");
        add("name", "なめ");
        add("onna", "おんあ おんな");
        add("konnichiwa", "こんいちわ こんにちは こんにちわ");
        add("kawa", "かわ かは");
        add("watashi wa", "わたしわ わたしは");
        add("kinyoubi", "きにょうび きんようび");
        add("shimbun", "しんぶん");
        add("koohii", "こおひい こうひい こーひー");
        add("ohayo", "おはよ おはよう");
        add("tsuzuku", "つずく つづく");
        add("kotsuzui", "こつずい こつづい");
        add("hizuke", "ひずけ ひづけ");
        add("hanaji", "はなじ はなぢ");
        add("Tōkyō", "とおきょお とうきょう とーきょー");
        add("食beru", "食べる");
        add("cat", "");
        add("train", "");
        add("たべる", "");
        add("고양이", "");
    }
    void spellsWhatIsSearched() { QTEST(kanaSpellings(QString::fromUtf8(QTest::currentDataTag())).join(u' '), "kana"); }
};

QTEST_GUILESS_MAIN(RomajiTest)
#include "romaji_test.moc"
