#include "platform/async/wait_for.h"
#include "platform/channels/channels_provider.h"
#include "platform/channels/served_channels.h"

#include <QTest>

class ChannelsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void knowsNothingWithoutAProgramAroundIt()
    {
        ProviderContainer container;
        const auto channels = container.read(channelsProvider);
        QVERIFY_THROWS_EXCEPTION(UnknownMethod, waitFor(channels->call(u"any"_s, u"status"_s)));
        const auto listening = channels->listen(u"any"_s, [](const QVariantMap &) {});
    }

    void deliversInOrderAndLater()
    {
        const auto channels = std::make_shared<ServedChannels>();
        QStringList log;
        channels->serve(u"events"_s, {.listened = [&] { log << u"listened"_s; }});
        channels->serve(u"calls"_s,
                        {.called = [&](const QString &method, const QVariantMap &, const CallAnswer &answer) {
                            log << method;
                            channels->send(u"events"_s, {{u"of"_s, method}});
                            answer.succeed();
                            answer.fail(u"too late"_s);
                        }});
        const auto listening = channels->listen(
            u"events"_s, [&](const QVariantMap &event) { log << u"event of "_s + event[u"of"_s].toString(); });
        const auto first = channels->call(u"calls"_s, u"first"_s, {});
        first.whenDone([&](const auto &) { log << u"answer to first"_s; });
        QCOMPARE(log, QStringList());
        waitFor(channels->call(u"calls"_s, u"second"_s, {}));
        QCOMPARE(log, (QStringList{u"listened"_s, u"first"_s, u"second"_s, u"event of first"_s, u"answer to first"_s,
                                   u"event of second"_s}));
    }

    void sharesOneSubscription()
    {
        const auto channels = std::make_shared<ServedChannels>();
        int greetings = 0;
        channels->serve(u"events"_s, {.listened = [&] {
                            ++greetings;
                            channels->send(u"events"_s, {{u"greeting"_s, greetings}});
                        }});
        QList<int> heard{0, 0};
        const auto listenAs = [&](int who) {
            return channels->listen(u"events"_s, [&heard, who](const QVariantMap &) { ++heard[who]; });
        };
        auto first = listenAs(0);
        QTRY_COMPARE(heard, (QList{1, 0}));
        auto second = listenAs(1);
        channels->send(u"events"_s, {});
        QTRY_COMPARE(heard, (QList{2, 1}));
        first.reset();
        channels->send(u"events"_s, {});
        QTRY_COMPARE(heard, (QList{2, 2}));
        second.reset();
        QTRY_VERIFY(!channels->isListenedTo(u"events"_s));
        first = listenAs(0);
        QTRY_COMPARE(heard, (QList{3, 2}));
        QCOMPARE(greetings, 2);
    }

    void answersWhatIsOnItsWayBeforeItCloses()
    {
        const auto channels = std::make_shared<ServedChannels>();
        channels->serve(u"calls"_s, {.called = [](const QString &, const QVariantMap &arguments,
                                                  const CallAnswer &answer) { answer.succeed(arguments); }});
        const auto open = channels->call(u"calls"_s, u"any"_s, {{u"a"_s, 1}});
        channels->close();
        QVERIFY(open.isDone());
        QCOMPARE(open.result().toMap()[u"a"_s], 1);
        QVERIFY(channels->call(u"calls"_s, u"any"_s, {}).failure());
    }

    void closesWhileItsCallerGoesOn()
    {
        const auto channels = std::make_shared<ServedChannels>();
        channels->serve(u"calls"_s, {.called = [](const QString &, const QVariantMap &, const CallAnswer &answer) {
                            answer.succeed();
                        }});
        int answers = 0;
        std::exception_ptr refusal;
        std::function<void()> ask = [&] {
            channels->call(u"calls"_s, u"any"_s, {}).whenDone([&](const Task<QVariant> &call) {
                refusal = call.failure();
                if (!refusal && ++answers < 100)
                    ask();
            });
        };
        ask();
        channels->close();
        QCOMPARE(answers, 1);
        QVERIFY_THROWS_EXCEPTION(UnknownMethod, std::rethrow_exception(refusal));
    }
};

QTEST_GUILESS_MAIN(ChannelsTest)
#include "channels_test.moc"
