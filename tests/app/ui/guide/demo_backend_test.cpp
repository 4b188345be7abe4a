#include "api/study.h"
#include "api/word.h"
#include "app/ui/guide/tour/demo_backend.h"
#include "platform/async/wait_for.h"

#include <QTest>

// The backend that guided tours show their examples from.
class DemoBackendTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void readsOnly_data()
    {
        QTest::addColumn<QByteArray>("method");
        QTest::addColumn<QByteArray>("target");
        QTest::addColumn<QString>("outcome");
        QTest::newRow("with a query") << QByteArray("GET") << QByteArray("/v1/words?limit=1") << "200";
        QTest::newRow("in small letters") << QByteArray("get") << QByteArray("/v1/words") << "200";
        QTest::newRow("asked by a body") << QByteArray("POST") << QByteArray("/v1/dictionary-entries/examples/batch")
                                         << "200";
        QTest::newRow("not there") << QByteArray("GET") << QByteArray("/v1/study/achievements") << "404 {}";
        QTest::newRow("a change") << QByteArray("POST") << QByteArray("/v1/wordbooks/demo-wb-1/subscribe")
                                  << "the tour is read-only: POST /v1/wordbooks/demo-wb-1/subscribe";
        QTest::newRow("a deletion") << QByteArray("DELETE") << QByteArray("/v1/words/demo-1")
                                    << "the tour is read-only: DELETE /v1/words/demo-1";
    }
    void readsOnly()
    {
        QFETCH(QByteArray, method);
        QFETCH(QByteArray, target);
        QString outcome;
        try {
            outcome =
                QString::number(waitFor(client(AppLocale::ko)->send({.method = method, .target = target})).status);
        } catch (const HttpFailure &failure) {
            outcome = failure.reply ? QString::number(failure.status()) + ' ' + QString::fromUtf8(failure.reply->body)
                                    : QString::fromUtf8(failure.what());
        }
        QTEST(outcome, "outcome");
    }

    void speaksTheUsersLanguage()
    {
        const auto word = [](AppLocale locale) {
            const HttpReply reply = waitFor(client(locale)->send({.target = "/v1/words/demo-4"}));
            return WordResponse::fromJson(parseJson(reply.body));
        };
        QVERIFY(word(AppLocale::ko).leech);
        QCOMPARE(word(AppLocale::ko).userId, u"anna"_s);
        QCOMPARE(word(AppLocale::ko).meaning, u"어렵다"_s);
        QCOMPARE(word(AppLocale::en).meaning, u"difficult"_s);
    }

private:
    static std::shared_ptr<HttpClient> client(AppLocale locale)
    {
        return std::make_shared<DemoClient>(demoBodies(u"anna"_s, locale));
    }
};

QTEST_GUILESS_MAIN(DemoBackendTest)
#include "demo_backend_test.moc"
