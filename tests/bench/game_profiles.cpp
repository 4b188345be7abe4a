#include "tests/support/game_profiles.h"
#include "tests/bench/bench.h"

#include <QTemporaryDir>

#include <cstdio>

// One run of a long game. Each dialogue is another one, as recognition reads it: with gaps between the letters.
static QStringList dialogues(int count)
{
    QStringList texts;
    for (int i = 0; i < count; ++i)
        texts << QStringLiteral("%1 「ねえ、 今 日 は 海へ行こうよ！」 そ う 言って、彼女は笑った。").arg(i);
    return texts;
}

void benchGameProfiles()
{
    const QString flavour = QStringLiteral("local"), user = QStringLiteral("anna"), id = QStringLiteral("p1");
    const QTemporaryDir folder;
    constexpr int lines = 100'000;
    storeProfile(folder.path(), flavour, user, captureProfile(id, id), dialogues(lines - 2));
    const auto store = std::make_shared<GameProfileStore>(folder.path(), flavour, user);
    double opening = 0;
    const double gap = longestGap([&] {
        opening = shortestRun(
            [&] {
                waitFor(store->open());
                waitFor(store->profiles());
                waitFor(store->history(id));
                waitFor(store->close());
            },
            3);
    });
    std::printf(
        "opening a capture profile with %d lines of history %.0f ms (at most 1000); the interface waits %.1f ms "
        "at most (at most 16)\n",
        lines, opening, gap);

    const bool isSound =
        survivesKills(QStringLiteral("killed_profiles_test"), QStringLiteral("whatWasAppendedIsThere"));
    std::printf("400 programs were killed while they read a game, half of them on a full disk: %s\n",
                isSound ? "each line that was appended is there" : "LINES WERE LOST");
}
