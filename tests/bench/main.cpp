#include "tests/bench/bench.h"

#include <QCoreApplication>

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    benchStartup(QCoreApplication::applicationDirPath());
    benchDecoding();
    benchStudy();
}
