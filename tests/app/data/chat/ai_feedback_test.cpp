#include "api/tamiro_api_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/chat/ai_feedback.h"
#include "platform/async/ended.h"
#include "platform/async/wait_for.h"
#include "tests/support/held_client.h"
#include "tests/support/test_auth.h"

#include <QTest>

using namespace Qt::StringLiterals;

class AiFeedbackTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<HeldClient> server;
    std::shared_ptr<TestAuth> auth;
    std::unique_ptr<ProviderContainer> container;

    ResponseRatings ratings() { return waitFor(container->future(aiFeedbackProvider)); }
    void load(const QByteArray &marks)
    {
        container->read(aiFeedbackProvider);
        server->answer(server->count() - 1, marks);
    }
    Task<> save(const QString &messageId, std::optional<ResponseRating> rating)
    {
        return container->notifier(aiFeedbackProvider).save(messageId, rating);
    }
    static QByteArray failureOf(const Task<> &task)
    {
        waitFor(ended(task));
        try {
            task.result();
        } catch (const std::exception &failure) {
            return failure.what();
        }
        return {};
    }

private Q_SLOTS:
    void init()
    {
        server = std::make_shared<HeldClient>();
        auth = std::make_shared<TestAuth>(u"anna"_s);
        const auto api = std::make_shared<TamiroApiClient>(server);
        container = std::make_unique<ProviderContainer>(std::vector<ProviderOverride>{
            auth->override(), overrideWith(tamiroApiProvider, [api](Ref) { return api; })});
    }

    void marksFollowTheBackend()
    {
        load(R"([{"messageId": "a", "rating": "unhelpful"}, {"messageId": "b", "rating": "brilliant"},
                 {"messageId": "a", "rating": "helpful"}])");
        QCOMPARE(ratings(), (ResponseRatings{{u"a"_s, ResponseRating::Helpful}}));

        // Two at a time: neither is lost, in whatever order the replies come.
        const auto marking = save(u"c"_s, ResponseRating::Unhelpful), takingBack = save(u"a"_s, {});
        QTRY_COMPARE(server->count(), 3);
        QCOMPARE(server->line(1), R"(PUT /v1/ai/feedback/c {"rating":"unhelpful"})");
        QCOMPARE(server->line(2), "DELETE /v1/ai/feedback/a");
        QCOMPARE(ratings().size(), 1);
        server->answer(2, {});
        waitFor(takingBack);
        server->answer(1, R"({"messageId": "c", "rating": "unhelpful"})");
        waitFor(marking);
        const ResponseRatings marked{{u"c"_s, ResponseRating::Unhelpful}};
        QCOMPARE(ratings(), marked);

        const auto refused = save(u"c"_s, {});
        QTRY_COMPARE(server->count(), 4);
        server->refuse(3);
        QVERIFY(!failureOf(refused).isEmpty());
        QCOMPARE(ratings(), marked);
    }

    void marksBelongToTheirUser()
    {
        load("[]");
        const auto marking = save(u"a"_s, ResponseRating::Helpful);
        QTRY_COMPARE(server->count(), 2);
        auth->signInAs({});
        server->answer(1, R"({"messageId": "a", "rating": "helpful"})");
        QCOMPARE(failureOf(marking), "Account changed");
        QCOMPARE(ratings(), ResponseRatings());
        QCOMPARE(failureOf(save(u"a"_s, ResponseRating::Helpful)), "Sign in required");
        QCOMPARE(server->count(), 2);
    }

    void reportsReplies()
    {
        const AiReportRequest report{.detail = AiReportRequestDetail::Reading,
                                     .engine = AiReportRequestEngine::Device,
                                     .messageId = u"a"_s,
                                     .note = u"n"_s,
                                     .response = u"r"_s};
        const auto annas = container->read(aiReportRepositoryProvider);
        const auto sent = annas->submit(report), late = annas->submit(report);
        QCOMPARE(server->line(0), R"(POST /v1/ai/reports {"detail":"reading","engine":"DEVICE","messageId":"a",)"
                                  R"("note":"n","question":null,"response":"r"})");
        server->answer(0, {});
        waitFor(sent);
        auth->signInAs(u"berta"_s);
        server->answer(1, {});
        QCOMPARE(failureOf(late), "Account changed");
        QCOMPARE(failureOf(annas->submit(report)), "Account changed");
        QCOMPARE(server->count(), 2);
    }
};

QTEST_GUILESS_MAIN(AiFeedbackTest)
#include "ai_feedback_test.moc"
