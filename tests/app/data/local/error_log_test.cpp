#include "app/data/local/error_log.h"
#include "app/data/local/stores.h"
#include "platform/async/wait_for.h"
#include "platform/http/http_client.h"

#include <QTemporaryDir>
#include <QTest>

namespace {

const QString key = u"error_log_v1"_s;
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
        QCOMPARE(describeError(answered(503, "<html>")), u"HTTP 503"_s);
        QCOMPARE(describeError(answered(409, R"({"code": "DUPLICATE_WORD"})")), u"HTTP 409 DUPLICATE_WORD"_s);
        QCOMPARE(describeError(std::make_exception_ptr(HttpFailure(HttpFailure::Kind::connectionError))),
                 u"HttpFailure.connectionError"_s);
        QCOMPARE(describeError(std::make_exception_ptr(OddFailure("secret details"))), u"OddFailure"_s);
    }

    void keepsTheLast20()
    {
        const auto store = std::make_shared<PreferenceStore>();
        const auto log = std::make_shared<ErrorLog>(store, evening);
        for (int status = 500; status <= 520; ++status)
            log->record(answered(status, {})).detach(); // one after another, none waited for
        QCOMPARE(log->entries().size(), 20);
        QCOMPARE(log->entries().first(), u"2025-03-07T15:41:05Z HTTP 520"_s);
        QCOMPARE(log->entries().last(), u"2025-03-07T15:41:05Z HTTP 501"_s);
    }

    void readsAnythingStored()
    {
        const auto store = std::make_shared<PreferenceStore>();
        const auto log = std::make_shared<ErrorLog>(store, evening);
        for (const char *text : {"", "no JSON", "{\"a\": 1}", "[1, 2"}) {
            waitFor(store->write(key, QString::fromLatin1(text)));
            QCOMPARE(log->entries(), QStringList());
        }
        waitFor(store->write(key, u"[\"a\", 1, \"b\"]"_s));
        QCOMPARE(log->entries(), QStringList({u"a"_s, u"b"_s}));
    }

    void hearsOfFailingProviders()
    {
        const auto store = std::make_shared<PreferenceStore>();
        ProviderContainer container({overrideWith(preferenceStoreProvider, [store](Ref) { return store; }),
                                     overrideWith(clockProvider, [this](Ref) { return evening; })});
        logFailuresOf(container);
        QVERIFY_THROWS_EXCEPTION(HttpFailure, container.read(brokenProvider));
        QCOMPARE(container.read(errorLogProvider)->entries(),
                 QStringList(u"2025-03-07T15:41:05Z HttpFailure.receiveTimeout"_s));
    }

    void saysThatPreferencesWereDamaged()
    {
        const QTemporaryDir folder;
        QFile file(folder.filePath(u"preferences.db"_s));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write("not a database, but long enough to be taken for one");
        file.close();
        const auto store = std::make_shared<PreferenceStore>(folder.path());
        ProviderContainer container({overrideWith(preferenceStoreProvider, [store](Ref) { return store; })});
        const QStringList entries = container.read(errorLogProvider)->entries();
        QCOMPARE(entries.size(), 1);
        QVERIFY2(entries.first().contains(u"damaged-"_s), qPrintable(entries.first()));
    }
};

QTEST_GUILESS_MAIN(ErrorLogTest)
#include "error_log_test.moc"
