/*
 * Runs a complete HTTP stack against a scripted server and checks how it refreshes expired
 * sessions, repeats requests, retries and cancels. Before each test, init() rebuilds the server,
 * the store and the stack, so a test starts with an empty cookie jar and the default backend. A
 * test then replaces the server's answer function or breaks the store, sends requests, and judges
 * the outcome by the status, the requests the server recorded, the pauses asked for and the number
 * of session expiries. Tests about late answers keep a request open and answer it by hand once the
 * session has changed.
 */
#include "app/data/services/http_factory.h"
#include "platform/async/wait_for.h"
#include "tests/support/breakable_secure_store.h"
#include "tests/support/scripted_server.h"

#include <QTest>

using Reply = ScriptedServer::Reply;
using Request = ScriptedServer::Request;

// Folds both outcomes into one number so that a test can compare it in one line. An HTTP status
// stays positive, even when it arrives as a badResponse failure; other failures become the negated
// kind. A 401 thus gives 401, and a lost connection gives -int(Kind::connectionLost).
static int statusOf(const Task<HttpReply> &reply)
{
    try {
        return waitFor(reply).status;
    } catch (const HttpFailure &failure) {
        return failure.kind == HttpFailure::Kind::badResponse ? failure.status() : -int(failure.kind);
    }
}

class HttpStackTest : public QObject
{
    Q_OBJECT
    std::unique_ptr<ScriptedServer> server;
    std::shared_ptr<BreakableSecureStore> storage;
    HttpStack stack;
    int expiries = 0;
    QList<int> waits;
    // Runs inside the stack's pause before a retry, which lets a test change the session at
    // exactly that moment.
    std::function<void()> duringWait;

    // A backend whose session cookie is "s=NUMBER"; only the newest counts.
    int validSession = 1;
    int refreshStatus = 200;
    // The counter goes up before cookie() is read, so a successful refresh hands out the new
    // value: from 1 it moves to 2 and sets "s=2". Other requests get 200 only with the newest
    // cookie, and their target comes back as the body so that a test can tell the replies apart.
    Reply backend(const Request &request)
    {
        if (request.target == "/v1/auth/refresh") {
            if (refreshStatus == 200)
                ++validSession;
            return {.status = refreshStatus, .headers = {{"Set-Cookie", cookie() + "; Path=/"}}};
        }
        return {.status = request.headers["cookie"] == cookie() ? 200 : 401, .body = request.target};
    }
    QByteArray cookie() const { return "s=" + QByteArray::number(validSession); }
    // validSession starts at 1 and only grows, so "s=0" never matches and the next request is
    // refused with 401.
    void expire() { waitFor(stack.cookieJar->store(QUrl::fromEncoded(server->address()), {"s=0; Path=/"})); }

private Q_SLOTS:
    void init()
    {
        server = std::make_unique<ScriptedServer>();
        server->answer = [this](const Request &request) { return backend(request); };
        storage = std::make_shared<BreakableSecureStore>();
        expiries = 0;
        refreshStatus = 200;
        validSession = 1;
        waits.clear();
        // Has to be callable, because calling an empty std::function throws.
        duringWait = [] {};
        // The server must exist by now, since its address is passed in. The expiry callback reads
        // the stack member only when it is called, after this assignment is done.
        stack = buildHttpStack(
            u"2.0.0"_s, server->address(),
            [this] {
                ++expiries;
                stack.cookieJar->startSession();
                return Task<>::ready();
            },
            storage,
            [this](int milliseconds) {
                // Records the pause instead of sitting it out, so the retry tests take no real
                // time.
                waits.append(milliseconds);
                duringWait();
                return nextTurn();
            });
    }

    void requestsSayWhoAsks()
    {
        statusOf(stack.client->send({.target = "/v1/words"}));
        // Takes the first request, because without a cookie the backend answers 401 and more
        // requests may follow.
        const auto headers = server->requests[0].headers;
        QVERIFY(headers["user-agent"].startsWith("Tamiro/2.0.0 (windows "));
        QCOMPARE(headers["x-requested-with"], "XMLHttpRequest");
    }

    void requestsThatMeetAnExpiredSessionShareOneRefresh()
    {
        expire();
        QList<Request> refused; // all at once, so that none comes after the refresh
        server->answer = [&](const Request &request) {
            if (refused.size() == 3)
                return backend(request);
            refused.append(request);
            if (refused.size() == 3) {
                for (const Request &each : refused)
                    ScriptedServer::send(each, {.status = 401});
            }
            // The third request has just had its 401 by hand in the loop above; Hang keeps the
            // server from answering it again.
            return Reply{.manner = Reply::Hang};
        };
        QList<Task<HttpReply>> replies;
        for (const QByteArray target : {"/a", "/b", "/c"})
            replies.append(stack.client->send({.target = target}));
        for (const auto &reply : replies)
            QCOMPARE(statusOf(reply), 200);
        QCOMPARE(replies[1].result().body, "/b");
        QCOMPARE(server->count("/v1/auth/refresh"), 1);
        // Three refused requests, one refresh and three repeats.
        QCOMPARE(server->requests.size(), 7);
        QCOMPARE(expiries, 0);
    }

    // Sent before the session was renewed, refused after it: a second refresh would make the first one's cookies
    // worthless, and with them the requests that were just sent again.
    void aLate401IsOnlySentAgain()
    {
        expire();
        Request slow;
        server->answer = [&](const Request &request) {
            // Holds back only the first "/slow"; its repeat finds the connection set and goes to
            // the backend.
            if (request.target != "/slow" || slow.connection)
                return backend(request);
            slow = request;
            return Reply{.manner = Reply::Hang};
        };
        const auto late = stack.client->send({.target = "/slow"});
        // "/slow" must have reached the server with the old cookie before "/quick" brings about
        // the refresh.
        QTRY_VERIFY(slow.connection);
        QCOMPARE(statusOf(stack.client->send({.target = "/quick"})), 200);
        ScriptedServer::send(slow, {.status = 401});
        QCOMPARE(statusOf(late), 200);
        QCOMPARE(server->count("/v1/auth/refresh"), 1);
    }

    void longPollsLeaveTheOthersTheirConnections()
    {
        server->answer = [&](const Request &request) {
            return Reply{.manner = request.target == "/poll" ? Reply::Hang : Reply::Answer};
        };
        const HttpRequest poll{.target = "/poll", .longPoll = true};
        QList<Task<HttpReply>> polls;
        for (int i = 0; i < 6; ++i)
            polls << stack.client->send(poll);
        QTRY_COMPARE(server->count("/poll"), 6);
        // The six polls are still unanswered here, so this request finishes only if they do not
        // use up the connections it needs.
        QCOMPARE(statusOf(stack.client->send({.target = "/"})), 200);
        // The six sends were given the same request object, so one cancel ends them all.
        poll.cancel.cancel();
        for (const auto &reply : polls)
            QCOMPARE(statusOf(reply), -int(HttpFailure::Kind::cancelled));
    }

    void aFormIsSentAgainWhole()
    {
        expire();
        QCOMPARE(
            statusOf(stack.client->send(
                {.method = "POST", .target = "/v1/profile/avatar", .form = {{"file", "a.jpg", "image/jpeg", "jpeg"}}})),
            200);
        QCOMPARE(server->count("/v1/profile/avatar"), 2);
        // The first and last requests are the two uploads, with the refresh between them. Both
        // must carry the file's content, not just its headers.
        for (const auto &request : {server->requests.first(), server->requests.last()})
            QVERIFY(request.body.contains("\r\n\r\njpeg\r\n"));
    }

    void aRefusedRefreshEndsTheSessionOnce_data()
    {
        QTest::addColumn<bool>("deletingFails");
        QTest::newRow("plainly") << false;
        QTest::newRow("although the cookies cannot be deleted") << true;
    }
    void aRefusedRefreshEndsTheSessionOnce()
    {
        QFETCH(bool, deletingFails);
        expire();
        refreshStatus = 403;
        // Set after expire() has stored its cookie, so that only the later work on the store
        // fails.
        if (deletingFails)
            storage->broken = {u"cj.127.0.0.1"_s};
        const QList replies{stack.client->send({.target = "/a"}), stack.client->send({.target = "/b"})};
        for (const auto &reply : replies)
            QCOMPARE(statusOf(reply), 401);
        QCOMPARE(expiries, 1);
        QCOMPARE(waitFor(stack.cookieJar->cookiesFor(QUrl::fromEncoded(server->address()))), "");
        // The jar is empty at once, but the stored entries may go a little later, hence the
        // repeated check.
        if (!deletingFails)
            QTRY_VERIFY(storage->entries.isEmpty());
    }

    void whatStartsNoRefreshOrLeavesTheSessionAlone_data()
    {
        QTest::addColumn<QByteArray>("target");
        QTest::addColumn<int>("answer");
        QTest::addColumn<int>("refreshes");
        QTest::newRow("sign-in") << QByteArray("/v1/auth/login") << 200 << 0;
        QTest::newRow("Google") << QByteArray("/v1/auth/google/signin") << 200 << 0;
        QTest::newRow("Apple") << QByteArray("/v1/auth/apple/signin") << 500 << 1;
        QTest::newRow("backend in trouble") << QByteArray("/v1/words") << 500 << 1;
    }
    void whatStartsNoRefreshOrLeavesTheSessionAlone()
    {
        QFETCH(QByteArray, target);
        QFETCH(int, answer);
        QFETCH(int, refreshes);
        expire();
        refreshStatus = answer;
        // Where no refresh is expected, the request's own 401 comes back; a refresh answered with
        // 200 would have turned it into 200. A refresh that fails with 500 shows up as a
        // connection error, and the session is kept because nothing says it has ended.
        QCOMPARE(statusOf(stack.client->send({.method = "POST", .target = target})),
                 refreshes ? -int(HttpFailure::Kind::connectionError) : 401);
        QCOMPARE(server->count("/v1/auth/refresh"), refreshes);
        QCOMPARE(expiries, 0);
        QVERIFY(!storage->entries.isEmpty());
    }

    void aSecond401IsFinal()
    {
        server->answer = [](const Request &request) {
            return Reply{.status = request.target == "/v1/auth/refresh" ? 204 : 401};
        };
        QCOMPARE(statusOf(stack.client->send({.target = "/a"})), 401);
        // The request, the refresh and one repeat. The 204 counts as a successful refresh, and the
        // second 401 does not start another.
        QCOMPARE(server->requests.size(), 3);
    }

    // The first user's request is answered after the second has signed in.
    void aLateFailureOfAnOlderSessionTouchesNothing()
    {
        Request held;
        server->answer = [&](const Request &request) {
            held = request;
            return Reply{.manner = Reply::Hang};
        };
        const auto late = stack.client->send({.target = "/a"});
        QTRY_VERIFY(held.connection);
        stack.cookieJar->startSession();
        waitFor(stack.cookieJar->store(QUrl::fromEncoded(server->address()), {"s=second; Path=/"}));
        // The reply also tries to delete the cookie "s", which by now belongs to the second
        // session.
        ScriptedServer::send(held, {.status = 401, .headers = {{"Set-Cookie", "s=; Max-Age=0; Path=/"}}});
        QCOMPARE(statusOf(late), 401);
        QCOMPARE(server->requests.size(), 1);
        QCOMPARE(waitFor(stack.cookieJar->cookiesFor(QUrl::fromEncoded(server->address()))), "s=second");
        QCOMPARE(expiries, 0);
    }

    void aRefreshThatOutlivesItsSessionChangesNothing()
    {
        Request held;
        server->answer = [&](const Request &request) {
            if (request.target != "/v1/auth/refresh")
                return Reply{.status = 401};
            held = request;
            return Reply{.manner = Reply::Hang};
        };
        for (const int status : {200, 403}) {
            server->requests.clear();
            // Cleared so that the wait below is for this round's refresh and not the previous
            // one's.
            held = {};
            const auto old = stack.client->send({.target = "/old"});
            QTRY_VERIFY(held.connection);
            stack.cookieJar->startSession();
            ScriptedServer::send(held, {.status = status, .headers = {{"Set-Cookie", "s=old; Path=/"}}});
            // The request ends with its own 401 and is not repeated, whether the refresh was
            // granted or refused.
            QCOMPARE(statusOf(old), 401);
            QCOMPARE(server->count("/old"), 1);
        }
        QCOMPARE(waitFor(stack.cookieJar->cookiesFor(QUrl::fromEncoded(server->address()))), "");
        QCOMPARE(expiries, 0);
    }

    void onlyReadsAreRetried_data()
    {
        QTest::addColumn<QByteArray>("method");
        QTest::addColumn<int>("status"); // 0: hang up
        QTest::addColumn<int>("sends");
        // Four sends are the first attempt and three retries. 527 and 528 mark the upper edge of
        // the statuses that are retried.
        for (const int status : {0, 502, 503, 504, 520, 527})
            QTest::addRow("GET %d", status) << QByteArray("GET") << status << 4;
        for (const int status : {500, 501, 505, 528, 404})
            QTest::addRow("GET %d", status) << QByteArray("GET") << status << 1;
        // Writes go out once even when the connection drops, as the server may already have
        // carried them out.
        for (const QByteArray method : {"POST", "PUT", "PATCH", "DELETE"}) {
            QTest::addRow("%s 0", method.constData()) << method << 0 << 1;
            QTest::addRow("%s 503", method.constData()) << method << 503 << 1;
        }
    }
    void onlyReadsAreRetried()
    {
        QFETCH(QByteArray, method);
        QFETCH(int, status);
        QFETCH(int, sends);
        server->answer = [status](const Request &) {
            return Reply{.status = status, .manner = status ? Reply::Answer : Reply::Close};
        };
        QCOMPARE(statusOf(stack.client->send({.method = method, .target = "/"})),
                 status ? status : -int(HttpFailure::Kind::connectionLost));
        QCOMPARE(server->requests.size(), sends);
        // There is one pause fewer than there are sends: four sends give 300, 900 and 2700, a
        // single send gives none.
        QCOMPARE(waits, QList({300, 900, 2700}).first(sends - 1));
    }

    void aRetryThatSucceedsIsTheAnswer()
    {
        // The request being answered is already counted, so the first two get 503 and the third
        // 200. The lower-case method shows that "get" is retried too.
        server->answer = [this](const Request &) { return Reply{.status = server->requests.size() < 3 ? 503 : 200}; };
        QCOMPARE(statusOf(stack.client->send({.method = "get", .target = "/"})), 200);
        QCOMPARE(waits, QList({300, 900}));
    }

    void noRetryInAnotherSession()
    {
        server->answer = [](const Request &) { return Reply{.status = 503}; };
        // The session changes during the first pause, so the retry is dropped and the 503 already
        // received becomes the result.
        duringWait = [this] { stack.cookieJar->startSession(); };
        QCOMPARE(statusOf(stack.client->send({.target = "/"})), 503);
        QCOMPARE(server->requests.size(), 1);
    }

    void withoutItsCookiesARequestIsNotSent()
    {
        // With this entry unreadable the request fails before anything reaches the server, rather
        // than going out without cookies.
        storage->broken = {u"cj..index"_s};
        QCOMPARE(statusOf(stack.client->send({.target = "/"})), -int(HttpFailure::Kind::unknown));
        QCOMPARE(server->requests.size(), 0);
    }
};

// Provides an event loop without a GUI, which the waits need. The moc file is included below
// because the Q_OBJECT class is defined in this source file.
QTEST_GUILESS_MAIN(HttpStackTest)
#include "http_stack_test.moc"
