#include "tests/bench/bench.h"

#include <QProcess>

#include <cstdio>

// On a real screen, which this program doesn't have: tests/bench/game.
void benchGameReading()
{
    for (const auto &program : {u"/game_reading"_s, u"/game_overlay"_s, u"/unchanged_game"_s}) {
        if (QProcess::execute(QCoreApplication::applicationDirPath() + program) != 0)
            std::printf("reading a game: %s failed\n", qPrintable(program));
    }
}
