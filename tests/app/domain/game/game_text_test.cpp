#include "app/domain/game/game_text.h"

#include <QTest>

class GameTextTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void normalizesWhatWasRecognized_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("normalized");
        QTest::addColumn<QString>("identity");
        const auto row = [](const char *name, const QString &text, const QString &normalized, const QString &identity) {
            QTest::newRow(name) << text << normalized << identity;
        };
        row("compatibility characters", u"ｶﾞﾝﾊﾞﾚ　ＨＰ１２"_s, u"ガンバレ HP12"_s, u"ガンバレ HP12"_s);
        row("lines and space", u"  剣を\t 手に入れた。 \r\n\r  薬草  を  買う \n "_s,
            u"剣を 手に入れた。\n\n薬草 を 買う"_s, u"剣を手に入れた。\n\n薬草を買う"_s);
        row("letter-spaced", u"た べ　る"_s, u"たべる"_s, u"たべる"_s);
        row("over two lines", u"ネ\nコ"_s, u"ネコ"_s, u"ネコ"_s);
        row("after two letters together", u"たべ る"_s, u"たべ る"_s, u"たべる"_s);
        row("before two letters together", u"こ れは"_s, u"こ れは"_s, u"これは"_s);
        row("letter-spaced up to a longer word", u"あ い うえ"_s, u"あい うえ"_s, u"あいうえ"_s);
        row("two letter-spaced words", u"ゆ う し ゃ、き た"_s, u"ゆうしゃ、きた"_s, u"ゆうしゃ、きた"_s);
        row("signs within words", u"人 々 サ ー バ ー ヶ"_s, u"人々サーバーヶ"_s, u"人々サーバーヶ"_s);
        row("rare kanji and others", u"㐂 䶿 𠮷 犬"_s, u"㐂䶿 𠮷 犬"_s, u"㐂䶿 𠮷 犬"_s);
        row("other writing", u"A B 勇 C"_s, u"A B 勇 C"_s, u"A B 勇 C"_s);
        row("nothing", u" \r\n\u3000"_s, u""_s, u""_s);
    }
    void normalizesWhatWasRecognized()
    {
        QFETCH(QString, text);
        QTEST(normalizeGameOcrText(text), "normalized");
        QTEST(gameOcrTextIdentity(text), "identity");
    }

    void knowsTerms_data()
    {
        QTest::addColumn<QString>("term");
        QTest::addColumn<bool>("valid");
        for (const QString &term : {u"食べる"_s, u"ゲーム・オーバー"_s, u"人々"_s, u"HP回復2"_s, u"一ヶ月"_s, u"㐂"_s,
                                    u"ヴ"_s, QString(50, u'あ')})
            QTest::addRow("%s", qPrintable(term)) << term << true;
        for (const QString &term : {u""_s, u"HP"_s, u"ー々"_s, u"・"_s, u"食べ る"_s, u"食べる。"_s, u"食べる\n"_s,
                                    u"고양이"_s, u"𠮷野家"_s, u"é食"_s, QString(51, u'あ')})
            QTest::addRow("not \"%s\"", qPrintable(term)) << term << false;
    }
    void knowsTerms()
    {
        QFETCH(QString, term);
        QTEST(validGameTerm(term), "valid");
    }

    void knowsFillers()
    {
        QVERIFY(isFiller(u"さ"_s, u"副詞"_s));
        QVERIFY(isFiller(u"ねえ"_s, u"感動詞"_s));
        QVERIFY(!isFiller(u"え"_s, u"名詞"_s));
        QVERIFY(!isFiller(u"はい"_s, u"感動詞"_s));
        QVERIFY(!isFiller(u"又"_s, u"接続詞"_s));
    }

    void normalizesTerms() { QCOMPARE(normalizeGameTerm(u"\u3000ｹﾞｰﾑ\n"_s), u"ゲーム"_s); }
};

QTEST_APPLESS_MAIN(GameTextTest)
#include "game_text_test.moc"
