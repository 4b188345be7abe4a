#include "app/data/local/stores.h"
#include "app/main.h"
#include "platform/desktop/only_program.h"

#include <QGuiApplication>
#include <QProcess>
#include <QQuickView>
#include <QTemporaryDir>
#include <QTest>

#include <cstdio>

namespace {

void say(const char *what)
{
    std::puts(what);
    std::fflush(stdout);
}

Task<> writeTwice(std::shared_ptr<PreferenceStore> store)
{
    co_await store->write(QStringLiteral("first"), true);
    co_await store->write(QStringLiteral("second"), true);
}

// The other side of the tests: the program as its main() runs it, in the folder given.
int runProgram(const QString &folder, const QByteArray &deed)
{
    prepareApplication();
    OnlyProgram program(folder);
    if (program.isSecond()) {
        say("second");
        return 0;
    }
    QQuickView window;
    const auto tamiro = startTamiro(window, {folder, {}});
    program.show(window);
    if (deed == "minimise") {
        window.showMinimized();
        QObject::connect(&window, &QWindow::windowStateChanged, &window, [] { say("in front"); });
    } else if (deed == "close slowly") {
        QGuiApplication::setQuitOnLastWindowClosed(false);
        window.close();
    } else if (deed == "write and close") {
        writeTwice(tamiro->container().read(preferenceStoreProvider)).detach();
        QMetaObject::invokeMethod(&window, &QWindow::close, Qt::QueuedConnection);
    }
    say("first");
    return QGuiApplication::exec();
}

class Program : public QProcess
{
public:
    Program(const QString &folder, const char *deed)
    {
        setProcessChannelMode(ForwardedErrorChannel);
        start(QCoreApplication::applicationFilePath(), {QStringLiteral("--run"), folder, QString::fromLatin1(deed)});
    }
    ~Program() override
    {
        kill();
        waitForFinished();
    }
    QByteArray nextWord()
    {
        while (!canReadLine() && waitForReadyRead(20'000)) {
        }
        return readLine().trimmed();
    }
};

} // namespace

class StartTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void secondStartShowsFirstWindow()
    {
        const QTemporaryDir folder, another;
        Program first(folder.path(), "minimise");
        QCOMPARE(first.nextWord(), "first");
        Program second(folder.path(), "stay");
        QCOMPARE(second.nextWord(), "second");
        QVERIFY(second.waitForFinished());
        QCOMPARE(first.nextWord(), "in front");
        QCOMPARE(Program(another.path(), "stay").nextWord(), "first");

        first.kill(); // leaves its lock file and its server's socket behind
        QVERIFY(first.waitForFinished());
        Program next(folder.path(), "stay");
        QCOMPARE(next.nextWord(), "first");
        QCOMPARE(Program(folder.path(), "stay").nextWord(), "second");
    }

    void waitsForProgramThatIsClosing()
    {
        const QTemporaryDir folder;
        Program first(folder.path(), "close slowly");
        QCOMPARE(first.nextWord(), "first");
        Program second(folder.path(), "stay");
        QVERIFY(second.waitForStarted());
        first.kill();
        QCOMPARE(second.nextWord(), "first");
    }

    void endsItsWritesBeforeItself()
    {
        const QTemporaryDir folder;
        Program program(folder.path(), "write and close");
        QVERIFY(program.waitForFinished());
        const PreferenceStore store(folder.path());
        QVERIFY(store.contains(QStringLiteral("first")));
        QVERIFY(store.contains(QStringLiteral("second"))); // begun only when the window was gone
    }

    void startsWhereNothingCanBeWritten()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath(QStringLiteral("file"));
        QVERIFY(QFile(file).open(QIODevice::WriteOnly));
        Program first(file, "stay"), second(file, "stay");
        QCOMPARE(first.nextWord(), "first");
        QCOMPARE(second.nextWord(), "first");
    }

    void programRunsOnce()
    {
        const QTemporaryDir home;
        auto environment = QProcessEnvironment::systemEnvironment();
        environment.insert(QStringLiteral("XDG_DATA_HOME"), home.path());
        QProcess programs[2];
        for (auto &program : programs) {
            program.setProcessEnvironment(environment);
            program.start(QCoreApplication::applicationDirPath() + QStringLiteral("/../runner/tamiro"), {});
            QVERIFY(program.waitForStarted());
        }
        const auto running = [&] {
            return std::count_if(std::begin(programs), std::end(programs),
                                 [](const QProcess &program) { return program.state() == QProcess::Running; });
        };
        QTRY_COMPARE_WITH_TIMEOUT(running(), 1, 20'000);
        for (auto &program : programs) {
            if (program.state() == QProcess::NotRunning)
                QCOMPARE(program.exitCode(), 0);
            program.kill();
            program.waitForFinished();
        }
    }
};

int main(int argc, char **argv)
{
    qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:");  // no key service of this machine's
    qputenv("TAMIRO_LOCAL_URL", "http://127.0.0.1:9"); // nobody answers there
    QGuiApplication application(argc, argv);
    if (argc == 4 && qstrcmp(argv[1], "--run") == 0)
        return runProgram(QString::fromLocal8Bit(argv[2]), argv[3]);
    StartTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "start_test.moc"
