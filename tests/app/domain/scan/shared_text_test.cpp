#include "app/domain/scan/lookup_forms.h"
#include "app/domain/scan/shared_text.h"

#include <QTest>

class SharedTextTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void tellsWordsFromSentences_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<bool>("isWord");
        QTest::newRow("word") << QStringLiteral("勉強") << true;
        QTest::newRow("padded") << QStringLiteral("\u3000 勉強\n") << true;
        QTest::newRow("half-width katakana") << QStringLiteral("ｶﾀｶﾅ") << true;
        QTest::newRow("full stop") << QStringLiteral("勉強する。") << false;
        QTest::newRow("full-width mark") << QStringLiteral("勉強！") << false;
        QTest::newRow("gap") << QStringLiteral("日本 語") << false;
        QTest::newRow("latin") << QStringLiteral("hello") << false;
        QTest::newRow("20 units") << QString(20, u'あ') << true;
        QTest::newRow("21 units") << QString(21, u'あ') << false;
        QTest::newRow("nothing") << QString() << false;
    }
    void tellsWordsFromSentences()
    {
        QFETCH(QString, text);
        QFETCH(bool, isWord);
        const SharedText shared = classifySharedText(text);
        QCOMPARE(shared.kind == SharedTextKind::word, isWord);
        QCOMPARE(shared.text, text.normalized(QString::NormalizationForm_KC).trimmed());
    }

    void guardsLookups()
    {
        QVERIFY(isLookupSafeTerm(QStringLiteral("㐂x"))); // rare ideographs count
        QVERIFY(!isLookupSafeTerm(QStringLiteral("한국어 123")));
    }
};

QTEST_GUILESS_MAIN(SharedTextTest)
#include "shared_text_test.moc"
