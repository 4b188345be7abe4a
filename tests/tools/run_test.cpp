#include "tests/support/dev_client.h"
#include "tests/support/source_path.h"

#include <QDir>
#include <QProcess>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

// `make run`, with a script in the place of Tamiro: it says what it was told and ends with its input.
class RunTest : public QObject
{
    Q_OBJECT
    QTemporaryDir m_build;
    QTcpServer m_other; // a program that has nothing to do with Tamiro

    std::unique_ptr<QProcess> run(const QString &language)
    {
        auto process = std::make_unique<QProcess>();
        auto environment = QProcessEnvironment::systemEnvironment();
        for (const QString &name : {u"LANGUAGE"_s, u"LC_ALL"_s, u"LC_MESSAGES"_s})
            environment.remove(name);
        environment.insert(u"LANG"_s, language);
        process->setProcessEnvironment(environment);
        process->setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process->start(sourcePath(u"tools/run"_s), {m_build.path(), QString::number(m_other.serverPort())});
        return process;
    }

    // The server's address and, where there is one, who is to be signed in.
    static QByteArrayList toldBy(QProcess &process)
    {
        QByteArray line;
        const bool isTold = waitUntil([&] {
            while (process.canReadLine() && !line.startsWith("http"))
                line = process.readLine().trimmed();
            return line.startsWith("http");
        });
        return isTold ? line.split(' ') : QByteArrayList();
    }

    static void close(QProcess &process)
    {
        process.closeWriteChannel();
        QTRY_COMPARE(process.state(), QProcess::NotRunning);
        QCOMPARE(process.exitCode(), 0);
    }

private Q_SLOTS:
    void initTestCase()
    {
        QDir build(m_build.path());
        QVERIFY(build.mkpath(u"backend"_s) && build.mkpath(u"runner"_s));
        const QString server = u"backend/tamiro-devserver"_s;
        QVERIFY(QFile::link(QCoreApplication::applicationDirPath() + u"/../"_s + server, build.filePath(server)));
        QFile program(build.filePath(u"runner/tamiro"_s));
        QVERIFY(program.open(QIODevice::WriteOnly));
        program.write("#!/bin/sh\necho $TAMIRO_LOCAL_URL $TAMIRO_DEV_LOGIN\ncat\n");
        program.setPermissions(QFile::ReadOwner | QFile::ExeOwner);

        connect(&m_other, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *caller = m_other.nextPendingConnection();
            caller->write("HTTP/1.1 404 Not Found\r\nServer: other\r\n\r\n");
            caller->disconnectFromHost();
        });
        // Where the system gives no ports away: the next one is no other test's.
        quint16 port = 10'000 + QCoreApplication::applicationPid() % 2000 * 10;
        while (!m_other.listen(QHostAddress::LocalHost, port))
            port += 10;
    }

    void onlyTheFirstStartSignsIn_data()
    {
        QTest::addColumn<QString>("language");
        QTest::addColumn<std::string>("nickname");
        QTest::newRow("English") << u"en_US.UTF-8"_s << std::string("Mina");
        QTest::newRow("Korean") << u"ko_KR.UTF-8"_s << std::string("미나");
        QTest::newRow("another") << u"de_DE.UTF-8"_s << std::string("Mina");
    }
    void onlyTheFirstStartSignsIn()
    {
        QFETCH(QString, language);
        QFETCH(std::string, nickname);
        QDir(m_build.filePath(u"backend/data"_s)).removeRecursively();

        const auto first = run(language);
        const QByteArrayList told = toldBy(*first);
        QCOMPARE(told.size(), 2);
        const auto port = quint16(QUrl(QString::fromLatin1(told[0])).port());
        QVERIFY(port != m_other.serverPort());
        const QByteArrayList account = told[1].split(':');
        const DevReply reply =
            DevClient(port).post("/v1/auth/login", {{"email", account.first()}, {"password", account.last()}});
        QCOMPARE(reply.json["nickname"], DevClient::Json(nickname));

        const auto meanwhile = run(language);
        QCOMPARE(toldBy(*meanwhile), QByteArrayList{told[0]});
        close(*meanwhile);
        close(*first);
        const auto next = run(language);
        QCOMPARE(toldBy(*next), QByteArrayList{told[0]});
        close(*next);
    }
};

QTEST_GUILESS_MAIN(RunTest)
#include "run_test.moc"
