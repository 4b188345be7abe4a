#include "tests/bench/bench.h"
#include "tests/support/archived_chats.h"
#include "tests/support/dev_server.h"
#include "tests/support/synced_device.h"

#include <QTemporaryDir>

#include <cstdio>

namespace {

constexpr int conversations = 1000;
constexpr int turnsOfEach = 50;

ChatRows manyTurns()
{
    const QString reply = u"「鯨」は海に住む大きな哺乳類です。고래는 바다에 사는 포유류예요. "_s.repeated(12);
    ChatRows rows;
    for (int i = 0; i < turnsOfEach; ++i)
        rows << question(u"q%1"_s.arg(i), 2 * i) << answer(u"a%1"_s.arg(i), 2 * i + 1, reply);
    return rows;
}

void fill(const ChatStores &stores, const QString &owner)
{
    const Json one = parseJson(chatSnapshot({}, manyTurns())).at("sessions").at(0);
    Json sessions = Json::array();
    for (int i = 0; i < conversations; ++i) {
        sessions.push_back(one);
        writeJson(sessions.back()["sessionKey"], u"c%1"_s.arg(i));
    }
    waitFor(stores.of(owner)->mergeSnapshot(jsonText(Json{{"sessions", std::move(sessions)}}), [] { return true; }));
}

void benchArchive()
{
    DevServer server;
    qputenv("TAMIRO_LOCAL_URL", server.url().toUtf8());
    const QTemporaryDir folder;
    SyncedDevice device(folder.path());
    fill(device.stores, device.container.read(currentUserIdProvider));
    waitFor(device.archive()->acceptScope());
    DevClient learner = server.signedIn("learner@tamiro.test");
    const QList<ChatSessionDigest> all = waitFor(device.chats()->digests());
    for (const ChatSessionDigest &session : all)
        putIntoArchive(learner, session.sessionKey,
                       *waitFor(device.chats()->sessionForBackup(session.sessionKey, u"ko"_s)));
    const double first = shortestRun([&] { device.synchronize(); }, 1);
    device.container.invalidate(
        aiBackupRepositoryProvider); // as after a start: otherwise it asks for the revision alone
    server.forget();
    double comparing = 0;
    const double gap = longestGap([&] { comparing = shortestRun([&] { device.synchronize(); }, 1); });
    std::printf(
        "uploading them all to the archive %.1f s; when nothing has changed, %zu requests (51 are due) and %.0f "
        "ms; the interface waits %.1f ms at most\n",
        first / 1000, server.received().size(), comparing, gap);
}

} // namespace

void benchConversations()
{
    const QString owner = u"anna"_s, key = u"c500"_s;
    const QTemporaryDir folder;
    fill(ChatStores(folder.path()), owner);
    benchStartupWith(folder.path());

    const ChatStores stores(folder.path());
    const auto store = stores.of(owner);
    const double listing = shortestRun([&] { waitFor(store->sessionIndex()); }, 1);
    ChatRows rows = waitFor(store->load(key));
    double saving = 1e9, gap = 1e9;
    for (int i = 0; i < 10; ++i) {
        rows << question(u"new%1"_s.arg(i), 1000 + i);
        gap = std::min(gap, longestGap([&] {
                           saving = std::min(saving, shortestRun([&] { waitFor(store->save(key, rows)); }, 1));
                       }));
    }
    const double comparing = shortestRun([&] { waitFor(store->digests()); }, 5);
    std::printf("among 1,000 conversations of 100 messages: first list %.0f ms, saving a turn %.0f ms, comparing all "
                "%.0f ms; the interface waits %.1f ms at most (at most 16)\n",
                listing, saving, comparing, gap);

    benchArchive();
}
