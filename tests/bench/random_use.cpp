#include "tests/bench/bench.h"

#include <QProcess>

// One minute of it; tests/bench/random/random_use.cpp goes on for as long as it is told.
void benchRandomUse(const QString &folderOfPrograms)
{
    QProcess::execute(folderOfPrograms + QStringLiteral("/../random_use"), {QStringLiteral("60")});
}
