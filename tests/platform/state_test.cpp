#include "platform/async/wait_for.h"
#include "platform/state/provider.h"

#include <QTest>

namespace {

class Counter : public Notifier<int>
{
    Q_OBJECT
public:
    int build() override { return 0; }
    void set(int value) { setState(value); }
    int now() const { return state(); }
};
constinit const NotifierProvider<Counter> counterProvider{};
constinit const Provider<QString> textProvider{[](Ref ref) { return QString::number(ref.watch(counterProvider)); }};

int parityBuilds = 0;
constinit const Provider<bool> parityProvider{[](Ref ref) {
    ++parityBuilds;
    return ref.watch(counterProvider, [](int value) { return value % 2 == 0; });
}};

// Answers when the test says so.
QList<Completer<int>> requests;
constinit const FutureProvider<int> answerProvider{[](Ref ref) -> Task<int> {
    ref.watch(counterProvider);
    requests.append(Completer<int>());
    return requests.last().task();
}};
Task<int> doubled(Ref ref) { co_return 2 * co_await ref.watch(answerProvider, future); }
constinit const FutureProvider<int> doubledProvider{&doubled};

QStringList ended;
class Worker : public Notifier<int>
{
    Q_OBJECT
public:
    ~Worker() override { ended << QStringLiteral("destroyed"); }
    int build() override
    {
        ref.onDispose([] { ended << QStringLiteral("disposed"); });
        return 1;
    }
    Task<int> work(Task<int> wait)
    {
        const int value = co_await wait;
        setState(value);
        co_return ref.read(counterProvider) + state();
    }
};
constinit const NotifierProvider<Worker> workerProvider{Life::Watched};
constinit const Provider<int, QString> lengthProvider{[](Ref, const QString &text) { return int(text.size()); }};
constinit const Provider<int> failingProvider{[](Ref ref) -> int {
    if (ref.watch(counterProvider) == 0)
        throw std::runtime_error("not yet");
    return 7;
}};

} // namespace

class StateTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init()
    {
        requests.clear();
        ended.clear();
        parityBuilds = 0;
    }

    void dependentsFollow()
    {
        ProviderContainer container;
        QCOMPARE(container.read(textProvider), QStringLiteral("0"));
        container.notifier(counterProvider).set(5);
        QCOMPARE(container.read(textProvider), QStringLiteral("5"));
    }

    void selectorHidesChangesThatDoNotConcern()
    {
        ProviderContainer container;
        QVERIFY(container.read(parityProvider));
        container.notifier(counterProvider).set(2);
        QVERIFY(container.read(parityProvider));
        QCOMPARE(parityBuilds, 1);
        container.notifier(counterProvider).set(3);
        QVERIFY(!container.read(parityProvider));
    }

    void listenersHearEachChangeOnceAndInOrder()
    {
        ProviderContainer container;
        QStringList heard;
        const auto first = container.listen(counterProvider, [&](int, int next) {
            if (next == 1)
                container.notifier(counterProvider).set(2);
        });
        const auto second = container.listen(
            counterProvider, [&](int previous, int next) { heard << QStringLiteral("%1>%2").arg(previous).arg(next); });
        container.notifier(counterProvider).set(0);
        container.notifier(counterProvider).set(1);
        QCOMPARE(heard, QStringList({QStringLiteral("0>1"), QStringLiteral("1>2")}));
    }

    void watchedValuesAreBuiltAgainAtTheEndOfTheTurn()
    {
        ProviderContainer container;
        QString heard;
        const auto listening =
            container.listen(textProvider, [&](const QString &, const QString &next) { heard = next; });
        container.notifier(counterProvider).set(4);
        QTRY_COMPARE(heard, QStringLiteral("4"));
    }

    void invalidationKeepsTheValueAndSupersededAnswersAreDropped()
    {
        ProviderContainer container;
        QVERIFY(container.read(answerProvider).loading);
        requests[0].complete(1);
        QCOMPARE(container.read(answerProvider), AsyncValue<int>::data(1));

        container.invalidate(answerProvider);
        QCOMPARE(container.read(answerProvider), AsyncValue<int>::waiting(1));
        container.notifier(counterProvider).set(1);
        QCOMPARE(container.read(answerProvider), AsyncValue<int>::waiting(1));
        QCOMPARE(requests.size(), 3);
        requests[2].complete(3);
        requests[1].complete(2);
        QCOMPARE(container.read(answerProvider), AsyncValue<int>::data(3));

        container.invalidate(answerProvider, Kept::Nothing);
        QCOMPARE(container.read(answerProvider), AsyncValue<int>::waiting());
        requests[3].fail(std::make_exception_ptr(std::runtime_error("no")));
        QVERIFY(container.read(answerProvider).hasFailure());
    }

    void waitingForAnotherProvider()
    {
        ProviderContainer container;
        const auto result = container.future(doubledProvider);
        container.invalidate(answerProvider);
        container.settle();
        QCOMPARE(requests.size(), 2);
        requests[1].complete(21);
        container.settle();
        QCOMPARE(waitFor(result), 42);
    }

    void anActionOutlivesItsNotifiersPlace()
    {
        ProviderContainer container;
        const Completer<int> wait;
        const Task<int> action = container.notifier(workerProvider).work(wait.task());
        container.settle();
        QCOMPARE(ended, QStringList({QStringLiteral("disposed")}));
        wait.complete(9);
        QCOMPARE(waitFor(action), 1); // the disposed state did not change
        QTRY_COMPARE(ended.size(), 2);
        QCOMPARE(container.read(workerProvider), 1);
    }

    void familiesAndOverrides()
    {
        ProviderContainer container({overrideWith(textProvider, [](Ref) { return QStringLiteral("fixed"); }),
                                     overrideWith(lengthProvider, [](Ref, const QString &) { return -1; })});
        QCOMPARE(container.read(textProvider), QStringLiteral("fixed"));
        QCOMPARE(container.read(lengthProvider(QStringLiteral("abc"))), -1);
        ProviderContainer plain;
        QCOMPARE(plain.read(lengthProvider(QStringLiteral("abc"))), 3);
    }

    void failuresAreReportedAndRecoveredFrom()
    {
        ProviderContainer container;
        int failures = 0;
        connect(&container, &ProviderContainer::providerDidFail, this, [&] { ++failures; });
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, container.read(failingProvider));
        QCOMPARE(failures, 1);
        container.notifier(counterProvider).set(1);
        QCOMPARE(container.read(failingProvider), 7);
    }
};

QTEST_GUILESS_MAIN(StateTest)
#include "state_test.moc"
