#include "app/data/scan/segment_refiner.h"

#include "app/data/chat/key_storage.h"
#include "app/data/local/stores.h"
#include "app/data/services/providers/provider_client.h"
#include "platform/async/wait_for.h"
#include "tests/support/fixed_settings.h"
#include "tests/support/played_provider.h"
#include "tests/support/test_auth.h"

#include <QTest>

using namespace std::chrono_literals;
using Kind = HttpFailure::Kind;
using Then = PlayedProvider::Then;
using Reply = PlayedProvider::Reply;

static const QStringList candidates{u"日本"_s, u"語"_s};
static const QString text = u"日本語を学ぶ"_s;

static Reply claudeReply(const char *answer, const char *stopReason = "end_turn")
{
    const Json block = Json::object({{"type", "text"}, {"text", answer}});
    return {{jsonText(Json::object({{"type", "message"},
                                    {"stop_reason", stopReason},
                                    {"content", Json::array({Json{{"type", "thinking"}}, block})}}))}};
}

static Reply openAiReply(std::vector<Json> parts, const char *status = "completed")
{
    const Json message = Json::object({{"type", "message"}, {"content", Json(parts)}});
    return {{jsonText(
        Json::object({{"status", status}, {"output", Json::array({Json{{"type", "reasoning"}}, message})}}))}};
}
static Json openAiText(const char *answer) { return Json::object({{"type", "output_text"}, {"text", answer}}); }

static Reply refused(int status, const QByteArray &retryAfter = {})
{
    return {.status = status,
            .headers = retryAfter.isEmpty() ? HttpHeaders() : HttpHeaders{{"retry-after", retryAfter}}};
}

class SegmentRefinerTest : public QObject
{
    Q_OBJECT
    std::shared_ptr<PlayedProvider> provider;
    std::shared_ptr<FixedSettings> settings;
    std::shared_ptr<TestAuth> auth;
    std::shared_ptr<MemorySecureStore> keys;
    std::unique_ptr<ProviderContainer> container;
    QList<std::chrono::milliseconds> waits;
    std::optional<Completer<>> heldWait;

    static AiChatSettings with(AiProvider provider)
    {
        return {.useAi = true, .openAiConsented = true, .claudeConsented = true, .provider = provider};
    }
    Task<SegmentRefineResult> refine(const CancelToken &cancel = {})
    {
        return container->read(segmentRefinerProvider)(candidates, text, cancel);
    }
    static QString described(const SegmentRefineResult &result)
    {
        static const QStringList failures{u"key"_s, u"billing"_s, u"other"_s};
        return result.terms.join(u' ') + (result.failure ? u": "_s + failures[int(*result.failure)] : QString());
    }

private Q_SLOTS:
    void init()
    {
        provider = std::make_shared<PlayedProvider>();
        auth = std::make_shared<TestAuth>(u"anna"_s);
        keys = std::make_shared<MemorySecureStore>();
        waitFor(keys->write(u"ck.anna"_s, u"sk-ant-one"_s));
        waitFor(keys->write(u"ok.anna"_s, u"sk-one"_s));
        settings = std::make_shared<FixedSettings>();
        settings->first = with(AiProvider::claude);
        waits.clear();
        heldWait.reset();
        container = std::make_unique<ProviderContainer>(std::vector{
            auth->override(), settings->override(),
            overrideWith(preferenceStoreProvider, [](Ref) { return std::make_shared<PreferenceStore>(); }),
            overrideWith(secureStoreProvider, [this](Ref) -> std::shared_ptr<SecureStore> { return keys; }),
            overrideWith(providerClientOf,
                         [this](Ref, const AiProvider &) -> std::shared_ptr<HttpClient> { return provider; }),
            overrideWith(retryWaitProvider, [this](Ref) -> RetryWait {
                return [this](std::chrono::milliseconds time) {
                    waits << time;
                    return heldWait ? heldWait->task() : Task<>::ready();
                };
            })});
    }
    void cleanup() { container.reset(); }

    void asksTheSelectedProvider()
    {
        provider->answers = {claudeReply(R"({"terms":["日本語",3,"","学ぶ","犬"]})")};
        QCOMPARE(described(waitFor(refine())), u"日本語 学ぶ"_s);
        const Json body = parseJson(provider->requests[0].body);
        QCOMPARE(provider->requests[0].target, "/messages");
        QCOMPARE(QString::fromStdString(body["messages"][0]["content"]), buildSegmentRefineInput(text, candidates));
        const QByteArray schema =
            R"({"type":"object","properties":{"terms":{"type":"array","items":{"type":"string"}}},)"
            R"("required":["terms"],"additionalProperties":false})";
        QCOMPARE(jsonText(body["output_config"]),
                 R"({"effort":"low","format":{"type":"json_schema","schema":)" + schema + "}}");
        QCOMPARE(container->read(scanRefineProviderProvider), (ScanRefineProvider{u"Claude"_s, u"Anthropic"_s}));

        settings->set(with(AiProvider::openai));
        provider->answers = {openAiReply({openAiText(R"({"terms":["日本)"), openAiText(R"(語"]})")})};
        QCOMPARE(described(waitFor(refine())), u"日本語"_s);
        QCOMPARE(provider->requests[1].target, "/responses");
        QCOMPARE(jsonText(parseJson(provider->requests[1].body)["text"]),
                 R"({"format":{"type":"json_schema","name":"segment_terms","strict":true,"schema":)" + schema + "}}");
        QCOMPARE(container->read(scanRefineProviderProvider), (ScanRefineProvider{u"OpenAI"_s, u"OpenAI"_s}));
    }

    void leavesTheCandidatesAlone()
    {
        AiChatSettings withoutConsent = with(AiProvider::claude);
        withoutConsent.claudeConsented = false;
        for (const AiChatSettings &each : {AiChatSettings(), withoutConsent}) {
            settings->set(each);
            QCOMPARE(described(waitFor(refine())), u"日本 語"_s);
            QVERIFY(!container->read(scanRefineProviderProvider));
        }
        settings->set(with(AiProvider::claude));
        auth->signInAs({});
        QCOMPARE(described(waitFor(refine())), u"日本 語"_s);
        auth->signInAs(u"berta"_s); // who has no key
        QCOMPARE(described(waitFor(refine())), u"日本 語: key"_s);
        QVERIFY(provider->requests.isEmpty());
    }

    void saysWhatWentWrong_data()
    {
        QTest::addColumn<QList<PlayedProvider::Answer>>("answers");
        QTest::addColumn<QString>("result");
        QTest::addColumn<int>("requests");
        const auto row = [](const char *name, const QList<PlayedProvider::Answer> &answers, const char *failure,
                            int requests = 1) {
            const QString outcome = failure ? u"日本 語: "_s + QLatin1String(failure) : u"日本語"_s;
            QTest::newRow(name) << answers << outcome << requests;
        };
        const Reply good = claudeReply(R"({"terms":["日本語"]})");
        row("key refused", {refused(401)}, "key");
        row("not for this key", {refused(403)}, "key");
        row("no such model", {refused(404)}, "key");
        row("not paid", {refused(402)}, "billing");
        row("busy for a moment", {refused(429, "2"), refused(429, "2"), good}, nullptr, 3);
        row("busy for long", {refused(429, "30")}, "other");
        row("out of order", {refused(503)}, "other", 3);
        row("no connection for a moment", {Kind::connectionError, good}, nullptr, 2);
        row("perhaps taken", {Kind::connectionLost}, "other");
        row("never answered", {Kind::receiveTimeout}, "other");
        row("silent", {Reply{good.pieces, Then::TimesOut}}, "other");
        row("cut off", {claudeReply(R"({"terms":["日本語"]})", "max_tokens")}, "other");
        row("no JSON", {claudeReply("日本語")}, "other");
        row("too long", {Reply{{QByteArray(70'000, ' '), good.pieces[0]}}}, "other");
    }
    void saysWhatWentWrong()
    {
        QFETCH(QList<PlayedProvider::Answer>, answers);
        provider->answers = answers;
        QTEST(described(waitFor(refine())), "result");
        QTEST(int(provider->requests.size()), "requests");
    }

    void takesNoWordsForAnAnswer()
    {
        provider->answers = {claudeReply(R"({"terms":[]})")};
        QCOMPARE(described(waitFor(refine())), u"日本 語"_s);
        QCOMPARE(provider->requests.size(), 1);
    }

    void takesNoRefusal()
    {
        settings->set(with(AiProvider::openai));
        const Json terms = openAiText(R"({"terms":["日本語"]})");
        provider->answers = {openAiReply({terms, Json::object({{"type", "refusal"}, {"refusal", "No."}})}),
                             openAiReply({terms}, "incomplete")};
        QCOMPARE(described(waitFor(refine())), u"日本 語: other"_s);
        QCOMPARE(described(waitFor(refine())), u"日本 語: other"_s);
    }

    void stopsWithoutAFailure_data()
    {
        QTest::addColumn<bool>("waiting"); // for another attempt, or for the reply
        QTest::addColumn<QString>("reason");
        for (const char *reason : {"cancelled", "other provider", "AI off", "key deleted", "signed out"}) {
            QTest::addRow("%s in a wait", reason) << true << QString::fromLatin1(reason);
            QTest::addRow("%s in a reply", reason) << false << QString::fromLatin1(reason);
        }
    }
    void stopsWithoutAFailure()
    {
        QFETCH(bool, waiting);
        QFETCH(QString, reason);
        if (waiting)
            heldWait.emplace();
        provider->answers = {waiting ? refused(503) : Reply{{"{"}, Then::FallsSilent}};
        const CancelToken cancel;
        const auto result = refine(cancel);
        QTRY_VERIFY(provider->requests.size() == 1 && (!waiting || waits.size() == 1));
        waitFor(nextTurn());
        QVERIFY(!result.isDone());

        if (reason == u"cancelled")
            cancel.cancel();
        else if (reason == u"other provider")
            settings->set(with(AiProvider::openai));
        else if (reason == u"AI off")
            settings->set({});
        else if (reason == u"key deleted")
            waitFor(container->notifier(byokKeyProviderOf(AiProvider::claude)).remove());
        else
            auth->signInAs({});
        QTRY_VERIFY(result.isDone());
        QCOMPARE(described(result.result()), u"日本 語"_s);
        if (heldWait)
            heldWait->complete();
        waitFor(nextTurn());
        QCOMPARE(provider->requests.size(), 1);
    }
};

QTEST_GUILESS_MAIN(SegmentRefinerTest)
#include "segment_refiner_test.moc"
