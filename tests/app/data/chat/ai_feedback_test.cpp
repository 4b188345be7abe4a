#include "api/tamiro_api_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/chat/ai_feedback.h"
#include "app/data/chat/background_execution.h"
#include "platform/async/wait_for.h"
#include "platform/channels/served_channels.h"
#include "tests/support/held_client.h"
#include "tests/support/test_auth.h"

#include <QTest>

class AiFeedbackTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<HeldClient> http;
    std::shared_ptr<TestAuth> auth;
    std::unique_ptr<ProviderContainer> container;

private Q_SLOTS:
    void init()
    {
        http = std::make_shared<HeldClient>();
        auth = std::make_shared<TestAuth>(u"anna"_s);
        container = std::make_unique<ProviderContainer>(std::vector<ProviderOverride>{
            auth->override(),
            overrideWith(tamiroApiProvider, [api = std::make_shared<TamiroApiClient>(http)](Ref) { return api; })});
    }

    void keepsRatings()
    {
        const auto loaded = container->future(aiFeedbackProvider);
        http->answer(0, R"([{"messageId":"a","rating":"helpful"},{"messageId":"b","rating":"great"}])");
        QCOMPARE(waitFor(loaded), (ResponseRatings{{u"a"_s, ResponseRating::helpful}}));
        const auto saving = container->notifier(aiFeedbackProvider).save(u"b"_s, ResponseRating::unhelpful);
        const auto removing = container->notifier(aiFeedbackProvider).save(u"a"_s, {});
        QCOMPARE(http->line(1), R"(PUT /v1/ai/feedback/b {"rating":"unhelpful"})");
        QCOMPARE(http->line(2), "DELETE /v1/ai/feedback/a");
        http->answer(2, "");
        http->answer(1, R"({"messageId":"b","rating":"unhelpful"})");
        waitFor(saving);
        waitFor(removing);
        QCOMPARE(*container->read(aiFeedbackProvider).value, (ResponseRatings{{u"b"_s, ResponseRating::unhelpful}}));
    }

    void theLastClickOnAReplyCounts()
    {
        const auto loaded = container->future(aiFeedbackProvider);
        http->answer(0, "[]");
        waitFor(loaded);
        auto &feedback = container->notifier(aiFeedbackProvider);
        const auto refused = feedback.save(u"a"_s, ResponseRating::unhelpful);
        const auto rating = feedback.save(u"a"_s, ResponseRating::helpful);
        const auto takingBack = feedback.save(u"a"_s, {});
        QCOMPARE(http->count(), 2);
        http->refuse(1);
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(refused));
        QTRY_COMPARE(http->count(), 3);
        http->answer(2, R"({"messageId":"a","rating":"helpful"})");
        waitFor(rating);
        QTRY_COMPARE(http->line(), "DELETE /v1/ai/feedback/a");
        http->answer(3, "");
        waitFor(takingBack);
        QVERIFY(container->read(aiFeedbackProvider).value->isEmpty());
    }

    void sendsNothingForAnotherUser()
    {
        const auto reports = container->read(aiReportRepositoryProvider);
        const auto saving = container->notifier(aiFeedbackProvider).save(u"a"_s, ResponseRating::helpful);
        auth->signInAs({});
        http->answer(0, "[]");
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(saving));
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(reports->submit({})));
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, waitFor(container->notifier(aiFeedbackProvider).save(u"a"_s, {})));
        QCOMPARE(http->count(), 1);
    }

    void aTurnHearsThatItsTimeIsUp()
    {
        const auto channels = std::make_shared<ServedChannels>();
        const auto name = u"tamiro/assistant_background"_s;
        bool grants = false;
        channels->serve(name,
                        {.called = [&](const QString &, const QVariantMap &, auto answer) { answer.succeed(grants); },
                         .listened = [] {}});
        const auto execution = std::make_shared<AssistantBackgroundExecution>(channels);
        int expired = 0;
        const auto expire = [&] { channels->send(name, {{u"method"_s, u"expired"_s}, {u"turnId"_s, u"1"_s}}); };
        waitFor(execution->begin(u"1"_s, [&] { expired += 100; })); // refused
        expire();
        grants = true;
        waitFor(execution->begin(u"1"_s, [&] { ++expired; }));
        expire();
        expire();
        QTRY_COMPARE(expired, 1);
    }
};

QTEST_GUILESS_MAIN(AiFeedbackTest)
#include "ai_feedback_test.moc"
