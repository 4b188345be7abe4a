#include "tests/bench/bench.h"

#include <QProcess>

#include <cstdio>

// One minute of it; tests/bench/random/random_use.cpp goes on for as long as it is told.
void benchRandomUse()
{
    const QString program = QCoreApplication::applicationDirPath() + QStringLiteral("/../random_use");
    if (QProcess::execute(program, {QStringLiteral("60")}) < 0)
        std::printf("random use: the program crashed\n");
}
