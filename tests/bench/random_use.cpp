#include "tests/bench/bench.h"

#include <QProcess>

#include <cstdio>

// One minute of it; tests/bench/random/random_use.cpp goes on for as long as it is told.
void benchRandomUse(const QString &folderOfPrograms)
{
    if (QProcess::execute(folderOfPrograms + QStringLiteral("/../random_use"), {QStringLiteral("60")}) < 0)
        std::printf("random use: the program crashed\n");
}
