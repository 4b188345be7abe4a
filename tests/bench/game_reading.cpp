#include "tests/bench/bench.h"

#include <QProcess>

#include <cstdio>

// On a real screen, which this program doesn't have: tests/bench/game.
void benchGameReading()
{
    for (const auto &program :
         {QStringLiteral("/game_reading"), QStringLiteral("/game_overlay"), QStringLiteral("/unchanged_game")}) {
        if (QProcess::execute(QCoreApplication::applicationDirPath() + program) != 0)
            std::printf("reading a game: %s failed\n", qPrintable(program));
    }
}
