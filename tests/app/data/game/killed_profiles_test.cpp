#include "tests/support/game_profiles.h"

#include <QCryptographicHash>
#include <QDir>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

#include <csignal>
#include <cstdio>
#include <sys/resource.h>

using namespace Qt::StringLiterals;

static std::shared_ptr<GameProfileStore> openedStore(const QString &folder)
{
    const auto store = std::make_shared<GameProfileStore>(folder, u"local"_s, u"anna"_s);
    waitFor(store->open());
    return store;
}

static void tell(const QString &safe)
{
    std::printf("%s\n", qPrintable(safe));
    std::fflush(stdout);
}

// What this program does when it is started to be killed: it writes, and says which observations are safe by now.
// On a full disk some of it fails, and it goes on.
class Writer
{
public:
    Writer(const QString &folder, const QString &run) : m_store(openedStore(folder)), m_run(run) {}

    [[noreturn]] void write()
    {
        attempt([this] { append(u"kept"_s, {runStarted(m_run)}); });
        for (int second = 1;; ++second) {
            attempt([&] { observe(second); });
            attempt([&] { waitFor(m_store->save(captureProfile(u"kept"_s, u"Kept"_s, second))); });
            attempt([&] { useAnother(u"other%1"_s.arg(second % 3)); });
        }
    }

private:
    template <typename F>
    static void attempt(F step)
    {
        try {
            step();
        } catch (const GameProfileFailure &failure) {
            if (failure.code != u"storageError")
                throw;
        }
    }
    void append(const QString &profile, const QList<Json> &records)
    {
        waitFor(m_store->append(profile, m_run, records, m_history));
    }
    void observe(int second)
    {
        if (m_history->runs.isEmpty())
            append(u"kept"_s, {runStarted(m_run)});
        const QByteArray picture = (m_run + QString::number(second)).toUtf8().repeated(5000);
        OcrObservation first = observed(m_run, second, u"鯨"_s.repeated(500)), next = first;
        first.imageId = waitFor(m_store->saveImage(u"kept"_s, picture));
        next.id += u"-2"_s;
        append(u"kept"_s, {localReading(first), localReading(next)});
        tell(first.id);
        tell(next.id);
    }
    void useAnother(const QString &id)
    {
        waitFor(m_store->save(captureProfile(id, id)));
        append(id, {runStarted(m_run)});
        waitFor(m_store->clearHistory(id));
        append(id, {runStarted(m_run)});
        waitFor(m_store->remove(id));
    }

    const std::shared_ptr<GameProfileStore> m_store;
    const std::shared_ptr<GameProfileHistory> m_history = std::make_shared<GameProfileHistory>();
    const QString m_run;
};

// `make bench` sets TAMIRO_KILLS to 200.
class KilledProfilesTest : public QObject
{
    Q_OBJECT

    // The observations that were safe when the program was killed.
    static QStringList killWriter(const QString &folder, const QString &run, int largestFile)
    {
        QProcess process;
        process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        process.start(QCoreApplication::applicationFilePath(), {u"write"_s, folder, run, QString::number(largestFile)});
        if (!process.waitForReadyRead())
            return {};
        QTest::qWait(QRandomGenerator::global()->bounded(60));
        process.kill();
        process.waitForFinished();
        QStringList lines = QString::fromUtf8(process.readAll()).split(u'\n');
        lines.removeLast(); // empty, or cut off
        return lines;
    }

    static bool picturesAreWhole(const QString &folder)
    {
        const QDir images(folder + u"/game-ocr/local/YW5uYQ==/history/kept/images"_s);
        const QFileInfoList all = images.entryInfoList(QDir::Files);
        return !all.isEmpty() && std::ranges::all_of(all, [](const QFileInfo &image) {
            QFile file(image.filePath());
            return file.open(QIODevice::ReadOnly) &&
                   QCryptographicHash::hash(file.readAll(), QCryptographicHash::Sha256).toHex() + ".png" ==
                       image.fileName().toLatin1();
        });
    }

private Q_SLOTS:
    void whatWasAppendedIsThere_data()
    {
        QTest::addColumn<int>("largestFile"); // 0: any
        QTest::newRow("with room") << 0;
        QTest::newRow("on a full disk") << 30'000;
    }
    void whatWasAppendedIsThere()
    {
        QFETCH(int, largestFile);
        const int kills = qEnvironmentVariableIntValue("TAMIRO_KILLS") ?: 20;
        const QTemporaryDir folder;
        QStringList safe;
        for (int kill = 0; kill < kills; ++kill) {
            const QStringList told = killWriter(folder.path(), u"run%1"_s.arg(kill), largestFile);
            QVERIFY(!told.isEmpty());
            safe += told;
            const auto store = openedStore(folder.path());
            QVERIFY(store->canWrite());
            const auto listed = waitFor(store->profiles());
            QVERIFY(!listed.someAreDamaged);
            for (const CaptureProfile &profile : listed.profiles)
                waitFor(store->history(profile.id));
            const auto history = waitFor(store->history(u"kept"_s));
            for (const QString &id : std::as_const(safe))
                QVERIFY2(history->find(id), qPrintable(id));
            QVERIFY(picturesAreWhole(folder.path()));
        }
        qInfo("%d writers killed; all %lld observations that were appended are there", kills, safe.size());
    }
};

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    if (arguments.value(1) == u"write") {
        if (const rlim_t largest = arguments.value(4).toULong(); largest > 0) {
            std::signal(SIGXFSZ, SIG_IGN);
            const rlimit limit{largest, largest};
            setrlimit(RLIMIT_FSIZE, &limit);
        }
        Writer(arguments.value(2), arguments.value(3)).write();
    }
    KilledProfilesTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "killed_profiles_test.moc"
