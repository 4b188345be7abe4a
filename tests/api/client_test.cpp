/*
 * Checks what the API clients send and what they make of replies, without a network. A
 * PreparedClient takes the place of HTTP: it records the requests it is given and hands back
 * prepared replies. The request tests call a controller method and compare what was recorded; the
 * reply tests wait for the task and look at its value or its exception. Each test makes its own
 * PreparedClient, so no request or queued reply carries over to another.
 */
#include "api/account_client.h"
#include "api/ai_archive_client.h"
#include "api/ai_feedback_client.h"
#include "api/feedback_client.h"
#include "api/idiom_client.h"
#include "api/notification_client.h"
#include "api/profile_client.h"
#include "api/study_client.h"
#include "api/survey_client.h"
#include "api/tamiro_api_client.h"
#include "api/telemetry_client.h"
#include "api/word_client.h"
#include "api/wordbook_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/services/http_factory.h"
#include "platform/async/wait_for.h"
#include "tests/support/prepared_client.h"

#include <QTest>

namespace {

using Call = std::function<void(TamiroApiClient &)>;
// One row of requestLines(): a call that makes a single request, and the request expected from it.
struct Case
{
    // Put in front of the actual line when a row fails, which is the only way to tell the rows of
    // the loop apart.
    const char *name;
    Call call;
    // Method, space and target, then another space and the JSON if there is a body. It is compared
    // byte for byte, so key order and encoding count.
    QByteArray line;
};

// A task whose reply does not matter here.
template <typename T>
void send(const Task<T> &task)
{
    // The prepared "{}" lacks fields that some replies need, such as totalCount in a word list, so
    // reading it may fail. That outcome is dropped here.
    task.failure();
}

// Each special character here would change the target if it were sent as it is: the slash would
// add a segment, and the question mark would begin the query.
const QString id = u"a/b?c#d e"_s;

// Only code that names each text can compile, so no caller can swap them.
template <typename... Texts>
concept MakesAppleSignIn = requires(Texts... texts) { AppleSignInRequest{texts...}; };
// The code comes first and the token second. The swapped pair and two plain strings must both be
// refused, so a caller has to name the type of each text.
static_assert(MakesAppleSignIn<AppleAuthorizationCode, AppleIdentityToken>);
static_assert(!MakesAppleSignIn<AppleIdentityToken, AppleAuthorizationCode>);
static_assert(!MakesAppleSignIn<QString, QString>);

} // namespace

class ClientTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Unset optionals drop out of a query but stay as null in a body, while an empty text is kept
    // in both. Encoding depends on the place: a space is + in a query and %20 in a path.
    void requestLines()
    {
        // Some rows capture this by reference, so they must run before the function returns.
        const QString ko = u"ko"_s;
        const Case cases[] = {
            {"defaults are sent, empty optionals are not",
             [](auto &api) { send(api.wordController()->list({.sort = u"newest"_s})); },
             "GET /v1/words?scope=all&sort=newest&offset=0&locale=ko"},
            {"the order is fixed",
             [](auto &api) { send(api.wordController()->list({.limit = 20, .sort = u"random"_s, .offset = 40})); },
             "GET /v1/words?limit=20&scope=all&sort=random&offset=40&locale=ko"},
            {"a space becomes +, and + is encoded",
             [](auto &api) { send(api.wordController()->search({.q = u"a b+c&d=語"_s})); },
             "GET /v1/words/search?q=a+b%2Bc%26d%3D%E8%AA%9E"},
            {"an empty text is still a value", [](auto &api) { send(api.wordController()->search({.q = QString()})); },
             "GET /v1/words/search?q="},
            {"an identifier stays one segment", [](auto &api) { send(api.wordController()->get1(id)); },
             "GET /v1/words/a%2Fb%3Fc%23d%20e"},
            {"two identifiers", [](auto &api) { send(api.wordbookController()->removeWord(u"book"_s, u"word"_s)); },
             "DELETE /v1/wordbooks/book/words/word"},
            {"a fixed value",
             [&](auto &api) { send(api.wordbookController()->getWords(u"w"_s, {.offset = 30, .locale = ko})); },
             "GET /v1/wordbooks/w/words?sort=newest&offset=30&locale=ko"},
            {"values that are never sent",
             [&](auto &api) { send(api.studyController()->newPool({.count = 20, .locale = ko})); },
             "GET /v1/study/new-pool?count=20&locale=ko"},
            {"a fixed value beside one that is never sent", [](auto &api) { send(api.studyController()->history()); },
             "GET /v1/study/history?limit=30"},
            {"a single optional value", [](auto &api) { send(api.studyController()->recentDailyStats(1)); },
             "GET /v1/study/daily-stats?days=1"},
            {"numbers in a path",
             [](auto &api) {
                 // The body is the first argument and the path values follow: "u" and 0 end up in
                 // uploads/u/parts/0.
                 send(api.aiArchiveController()->putAiArchivePart({.generation = u"g"_s, .messagesJson = u"[]"_s},
                                                                  u"u"_s, 0));
             },
             R"(PUT /v1/ai/archive/uploads/u/parts/0 {"generation":"g","messagesJson":"[]"})"},
            {"a DELETE with a query",
             [](auto &api) {
                 send(api.aiArchiveController()->deleteAiArchive(
                     {.generation = u"g"_s, .revision = u"r"_s, .requestId = u"i"_s}));
             },
             "DELETE /v1/ai/archive?generation=g&revision=r&requestId=i"},
            {"an enumeration in a query",
             [](auto &api) {
                 // The enumeration goes out as its wire text, ai_response, and limit=20 is sent
                 // although the call does not name it.
                 send(api.feedbackController()->listAuthoredFeedbackHistory(
                     {.before = u"c"_s, .q = u"x"_s, .kind = AuthoredFeedbackKind::AiResponse}));
             },
             "GET /v1/feedback/history?before=c&q=x&kind=ai_response&limit=20"},
            {"a POST without a body", [](auto &api) { send(api.authController()->logout()); }, "POST /v1/auth/logout"},
            {"a name that C++ reserves", [](auto &api) { send(api.wordController()->delete_(u"w"_s)); },
             "DELETE /v1/words/w"},
            {"keys in their order, empty ones as null",
             [](auto &api) { send(api.profileController()->update({.nickname = u"미나"_s})); },
             R"(PUT /v1/profile {"avatarUrl":null,"jlptLevel":null,"nickname":"미나","studyPurpose":null})"},
            {"an enumeration in a body",
             [](auto &api) {
                 send(api.aiFeedbackController()->rateAiResponse({AiFeedbackRequestRating::Unhelpful}, u"m"_s));
             },
             R"(PUT /v1/ai/feedback/m {"rating":"unhelpful"})"},
            {"a free object",
             [](auto &api) {
                 // The payload keeps the order it was given in, z before a, and 1.0 stays apart
                 // from 2. The fields around it are sorted by key.
                 send(api.telemetryController()->recordAiEvent({.event = u"e"_s, .payload = {{"z", 1.0}, {"a", 2}}}));
             },
             R"(POST /v1/telemetry/ai {"appVersion":null,"event":"e","modelVariant":"","payload":{"z":1.0,"a":2},)"
             R"("platform":"","scope":""})"},
        };
        // A failed check leaves the function, so the rows after it do not run.
        for (const Case &row : cases) {
            const auto http = std::make_shared<PreparedClient>("{}");
            TamiroApiClient api(http);
            row.call(api);
            // Nothing is waited for, so the call must have handed its request over before it
            // returned.
            QCOMPARE(http->requests.size(), 1);
            QVERIFY2(http->lines().first() == row.line, row.name + QByteArray(": ") + http->lines().first());
            // Body and content type go together: logout has neither, and a type without a body
            // fails as much as a body without a type.
            const bool hasBody = !http->requests.first().body.isEmpty();
            QCOMPARE(http->requests.first().contentType, hasBody ? "application/json" : "");
        }
    }

    // A segment of "." or ".." is resolved away in a URL and an empty one names the list, so
    // deleting ".." would address something other than a word. An Unknown enumeration value has no
    // wire text to send. Both must fail before a request is made.
    void whatNamesAnotherPathIsNotSent()
    {
        const auto http = std::make_shared<PreparedClient>("{}");
        const WordControllerClient words(http);
        for (const char *bad : {"", ".", ".."})
            QVERIFY_THROWS_EXCEPTION(std::invalid_argument, waitFor(words.delete_(QLatin1String(bad))));
        const FeedbackControllerClient feedback(http);
        QVERIFY_THROWS_EXCEPTION(
            std::logic_error, waitFor(feedback.listAuthoredFeedbackHistory({.kind = AuthoredFeedbackKind::Unknown})));
        // The exceptions alone would not show this: a request could have gone out before the
        // failure.
        QVERIFY(http->requests.isEmpty());
    }

    // The form takes the place of the body, so body and contentType must stay empty.
    void pictureGoesAsAForm()
    {
        const auto http = std::make_shared<PreparedClient>("{}");
        // The length is given because the third byte is zero, where a plain C string would end and
        // lose the last byte.
        send(AvatarControllerClient(http).upload(QByteArray("\xff\xd8\0x", 4)));
        // value(0) gives an empty request if none was made, so the comparisons fail instead of
        // reading past the end.
        const HttpRequest request = http->requests.value(0);
        QCOMPARE(request.method + request.target, "POST/v1/profile/avatar");
        QVERIFY(request.body.isEmpty() && request.contentType.isEmpty());
        QCOMPARE(request.form.size(), 1);
        const HttpFormPart part = request.form.first();
        QCOMPARE(part.name + ' ' + part.fileName + ' ' + part.contentType, "file avatar.jpg image/jpeg");
        QCOMPARE(part.content, QByteArray("\xff\xd8\0x", 4));
    }

    // Replies are handed out in the order they were queued, so the calls below must keep that
    // order.
    void repliesOfEachShape()
    {
        const auto http = std::make_shared<PreparedClient>();
        TamiroApiClient api(http);

        http->answer(R"([{"messageId":"b","rating":"helpful"},{"messageId":"a","rating":"marvellous"}])");
        http->answer(R"({"sent":true,"odd":"yes"})");
        // The same empty reply suits reset(), which reads nothing, and is a failure for streak(),
        // which needs an object.
        http->answer("", 204);
        http->answer("", 204);
        const auto ratings = waitFor(api.aiFeedbackController()->getAiFeedback());
        QCOMPARE(ratings.size(), 2);
        QCOMPARE(ratings[0].messageId, u"b"_s);
        // A rating that is not known becomes Unknown and does not spoil the rest of the list.
        QCOMPARE(ratings[1].rating, AiFeedbackResponseRating::Unknown);

        const FlagMap flags = waitFor(api.authController()->resendVerification({u"a@example.org"_s}));
        QVERIFY(flags.value(u"sent"_s));
        // The map is accepted as a whole; a value of the wrong type fails only when it is read.
        QVERIFY_THROWS_EXCEPTION(JsonTypeError, flags.value(u"odd"_s));

        waitFor(api.studyController()->reset());
        QVERIFY_THROWS_EXCEPTION(JsonTypeError, waitFor(api.studyController()->streak()));
    }

    void longRepliesAreReadInTheBackground()
    {
        WordListResponse page;
        for (int i = 0; i < 1000; ++i)
            page.words.append({.id = QString::number(i), .term = u"食べる"_s});
        const QByteArray text = jsonText(toJson(page));
        // The controller client is gone when this returns, so an unfinished task must keep what it
        // needs by itself.
        const auto ask = [](const QByteArray &reply) {
            return WordControllerClient(std::make_shared<PreparedClient>(reply)).search({});
        };
        const auto reading = ask(text);
        QVERIFY(!reading.isDone());
        QCOMPARE(waitFor(reading), page);
        // Without its last byte the text is no longer JSON, a format failure. With a key renamed
        // it is JSON without a needed field, a type failure. Both must reach whoever waits.
        QVERIFY_THROWS_EXCEPTION(JsonFormatError, waitFor(ask(text.chopped(1))));
        QVERIFY_THROWS_EXCEPTION(JsonTypeError, waitFor(ask(QByteArray(text).replace("\"totalCount\"", "\"total\""))));
        QVERIFY(ask(R"({"totalCount":0,"words":[]})").isDone()); // a short one at once
    }

    void failuresPassUnchanged()
    {
        const auto http = std::make_shared<PreparedClient>(R"({"code":"DUPLICATE_WORD"})", 409);
        try {
            waitFor(WordControllerClient(http).create({}));
            // Without this line a call that does not throw would pass, as the only comparison is
            // in the handler.
            QFAIL("the failure is lost");
        } catch (const HttpFailure &failure) {
            QCOMPARE(failure.reply->body, R"({"code":"DUPLICATE_WORD"})");
        }
    }

    // Asking again gives the same controller, but two aggregates do not share theirs even over the
    // same HTTP client.
    void clientsAreMadeOnceForEachAggregate()
    {
        const auto http = std::make_shared<PreparedClient>();
        const TamiroApiClient api(http), other(http);
        QCOMPARE(api.wordController(), api.wordController());
        QVERIFY(api.wordController() != other.wordController());
    }

    void providerUsesTheSession()
    {
        const auto http = std::make_shared<PreparedClient>(R"({"streakDays":3})");
        // The API provider is left as it is and only the HTTP below it is replaced, so the 3 can
        // arrive only through the overridden stack.
        ProviderContainer container({overrideWith(httpStackProvider, [=](Ref) { return HttpStack{http, nullptr}; })});
        QCOMPARE(waitFor(container.read(tamiroApiProvider)->studyController()->streak()).streakDays, 3);
    }
};

QTEST_GUILESS_MAIN(ClientTest)
#include "client_test.moc"
