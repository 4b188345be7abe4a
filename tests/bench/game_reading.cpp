#include "tests/bench/bench.h"

#include <QProcess>

#include <cstdio>

// On a real screen, which this program doesn't have: tests/bench/game/game_reading.cpp.
void benchGameReading(const QString &folderOfPrograms)
{
    if (QProcess::execute(folderOfPrograms + QStringLiteral("/game_reading")) != 0)
        std::printf("reading a game: the program failed\n");
}
