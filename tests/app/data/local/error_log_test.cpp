#include "app/data/local/error_log.h"
#include "app/data/local/stores.h"
#include "platform/async/wait_for.h"
#include "platform/http/http_client.h"

#include <QTemporaryDir>
#include <QTest>

namespace {

const QString key = QStringLiteral("error_log_v1");
constinit const Provider<int> brokenProvider{[](Ref) -> int { throw HttpFailure(HttpFailure::Kind::receiveTimeout); }};

struct OddFailure : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

std::exception_ptr answered(int status, const QByteArray &body)
{
    return std::make_exception_ptr(HttpFailure(HttpFailure::Kind::badResponse, {}, HttpReply{status, {}, body}));
}

} // namespace

class ErrorLogTest : public QObject
{
    Q_OBJECT
    // 00:41 on the next day where the tests run.
    const Clock evening = [] { return DateTime(QDateTime({2025, 3, 7}, {15, 41, 5, 999}, Qt::UTC)); };

private Q_SLOTS:
    void describes()
    {
        QCOMPARE(describeError(answered(503, "<html>")), QStringLiteral("HTTP 503"));
        QCOMPARE(describeError(answered(409, R"({"code": "DUPLICATE_WORD"})")),
                 QStringLiteral("HTTP 409 DUPLICATE_WORD"));
        QCOMPARE(describeError(std::make_exception_ptr(HttpFailure(HttpFailure::Kind::connectionError))),
                 QStringLiteral("HttpFailure.connectionError"));
        QCOMPARE(describeError(std::make_exception_ptr(OddFailure("secret details"))), QStringLiteral("OddFailure"));
    }

    void keepsTheLast20()
    {
        const auto store = std::make_shared<PreferenceStore>();
        const auto log = std::make_shared<ErrorLog>(store, evening);
        for (int status = 500; status <= 520; ++status)
            log->record(answered(status, {})).detach(); // one after another, none waited for
        QCOMPARE(log->entries().size(), 20);
        QCOMPARE(log->entries().first(), QStringLiteral("2025-03-07T15:41:05Z HTTP 520"));
        QCOMPARE(log->entries().last(), QStringLiteral("2025-03-07T15:41:05Z HTTP 501"));
    }

    void readsAnythingStored()
    {
        const auto store = std::make_shared<PreferenceStore>();
        const auto log = std::make_shared<ErrorLog>(store, evening);
        for (const char *text : {"", "no JSON", "{\"a\": 1}", "[1, 2"}) {
            waitFor(store->write(key, QString::fromLatin1(text)));
            QCOMPARE(log->entries(), QStringList());
        }
        waitFor(store->write(key, QStringLiteral("[\"a\", 1, \"b\"]")));
        QCOMPARE(log->entries(), QStringList({QStringLiteral("a"), QStringLiteral("b")}));
    }

    void hearsOfFailingProviders()
    {
        const auto store = std::make_shared<PreferenceStore>();
        ProviderContainer container({overrideWith(preferenceStoreProvider, [store](Ref) { return store; }),
                                     overrideWith(clockProvider, [this](Ref) { return evening; })});
        logFailuresOf(container);
        QVERIFY_THROWS_EXCEPTION(HttpFailure, container.read(brokenProvider));
        QCOMPARE(container.read(errorLogProvider)->entries(),
                 QStringList(QStringLiteral("2025-03-07T15:41:05Z HttpFailure.receiveTimeout")));
    }

    void saysThatPreferencesWereDamaged()
    {
        const QTemporaryDir folder;
        QFile file(folder.filePath(QStringLiteral("preferences.db")));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write("not a database, but long enough to be taken for one");
        file.close();
        const auto store = std::make_shared<PreferenceStore>(folder.path());
        ProviderContainer container({overrideWith(preferenceStoreProvider, [store](Ref) { return store; })});
        const QStringList entries = container.read(errorLogProvider)->entries();
        QCOMPARE(entries.size(), 1);
        QVERIFY2(entries.first().contains(QStringLiteral("damaged-")), qPrintable(entries.first()));
    }
};

QTEST_GUILESS_MAIN(ErrorLogTest)
#include "error_log_test.moc"
