#include "tests/bench/bench.h"

#include <cstdio>

// Runs a test that kills programs, 200 times.
static void killed(const char *what, const char *test, const char *function, const char *loss)
{
    qputenv("TAMIRO_KILLS", "200");
    qputenv("QTEST_FUNCTION_TIMEOUT", "1200000"); // they take minutes
    const QString program = QCoreApplication::applicationDirPath() + u"/../"_s + QLatin1String(test);
    const bool isSound = QProcess::execute(program, {u"-silent"_s, QLatin1String(function)}) == 0;
    std::printf("%s: %s\n", what, isSound ? "nothing is lost or half there" : loss);
}

void benchKilledConversations()
{
    killed("200 programs were killed while they saved and merged conversations", "killed_chat_test",
           "whatWasSavedIsThere", "MESSAGES WERE LOST");
    killed("200 were killed while they uploaded them", "synced_devices_test", "theArchiveNeverShowsHalfAConversation",
           "THE ARCHIVE IS DAMAGED");
}

void benchKilledVoices()
{
    killed("200 installations of voices were killed", "killed_install_test", "packIsAbsentOrWhole",
           "A PACK WAS DAMAGED");
}

void benchKilledProfiles()
{
    killed("400 programs were killed while they read a game, half of them on a full disk", "killed_profiles_test",
           "whatWasAppendedIsThere", "LINES WERE LOST");
}
