#include "tests/support/dev_server.h"

#include <QTemporaryDir>
#include <QtTest>

using Json = nlohmann::ordered_json;

class ServerTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void initTestCase() { m_server = std::make_unique<DevServer>(); }
    void cleanup() { m_server->forget(); }

    void renewsAnExpiredSession()
    {
        DevClient learner = m_server->signedIn("learner@example.com");
        QCOMPARE(learner.post("/v1/auth/refresh").status, 200);
        m_server->expireSessions();
        QCOMPARE(learner.get("/v1/words").status, 401);
        QCOMPARE(learner.post("/v1/auth/refresh").status, 200);
        QCOMPARE(learner.get("/v1/words").status, 200);
        m_server->endSessions();
        QCOMPARE(learner.post("/v1/auth/refresh").status, 401);
    }

    void interferesOnlyWithWhatWasNamed()
    {
        DevClient anybody(m_server->port());
        m_server->fail("/v1/auth/refresh", 503, 2, {{"code", "BUSY"}});
        QCOMPARE(anybody.post("/v1/nowhere").status, 404);
        QCOMPARE(anybody.post("/v1/auth/refresh").json["code"], Json("BUSY"));
        QCOMPARE(anybody.post("/v1/auth/refresh").status, 503);
        QCOMPARE(anybody.post("/v1/auth/refresh").status, 401);

        m_server->close("*");
        QCOMPARE(anybody.post("/v1/auth/refresh").status, 0);
        QCOMPARE(m_server->received("/v1/auth/refresh").size(), size_t(4));
        QCOMPARE(m_server->received().size(), size_t(5));
    }

    void answersWhatIsNoText()
    {
        DevClient anybody(m_server->port());
        for (const QByteArray target : {"/v1/no\xffwhere", "/v1/no%FFwhere", "/v1/words/%FF"})
            QVERIFY(anybody.get(target).status >= 400);
        QVERIFY(!m_server->received().empty());
    }

    void holdsAReplyUntilReleased()
    {
        m_server->hold("/v1/auth/refresh");
        QTcpSocket caller;
        caller.connectToHost(QHostAddress(QHostAddress::LocalHost), m_server->port());
        // Two requests at once: the second waits for its turn.
        caller.write("POST /v1/auth/refresh HTTP/1.1\r\n\r\nGET /v1/nowhere HTTP/1.1\r\n\r\n");
        QTRY_COMPARE(m_server->received("/v1/auth/refresh").size(), size_t(1));
        QCOMPARE(caller.bytesAvailable(), 0);
        m_server->release();
        QByteArray replies;
        QTRY_VERIFY((replies += caller.readAll()).contains(" 404 "));
        QVERIFY(replies.startsWith("HTTP/1.1 401 "));
    }

    void keepsItsDataWhenKilled()
    {
        const QTemporaryDir folder;
        {
            DevServer first(folder.path());
            QCOMPARE(first.signedIn("kept@example.com").post("/v1/wordbooks", {{"name", "Kept"}}).status, 200);
        }
        DevServer second(folder.path());
        const Json books = second.signedIn("kept@example.com").get("/v1/wordbooks").json["wordbooks"];
        QCOMPARE(books.size(), size_t(1));
        QCOMPARE(books[0]["name"], Json("Kept"));
    }

private:
    std::unique_ptr<DevServer> m_server;
};

QTEST_GUILESS_MAIN(ServerTest)
#include "server_test.moc"
