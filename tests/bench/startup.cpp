#include "tests/bench/bench.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include <algorithm>
#include <cstdio>

namespace {

struct Start
{
    double milliseconds;
    double megabytes;
};

// The median of many starts, the two programs taking turns so that both meet the same machine.
Start median(QList<Start> starts)
{
    const auto middle = [&starts](double Start::*part) {
        std::ranges::sort(starts, {}, part);
        return starts[starts.size() / 2].*part;
    };
    return {middle(&Start::milliseconds), middle(&Start::megabytes)};
}

Start start(const QString &program, const QString &folder)
{
    QProcess process;
    process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    QElapsedTimer timer;
    timer.start();
    process.start(program, {folder});
    process.waitForReadyRead();
    const double milliseconds = double(timer.nsecsElapsed()) / 1e6;
    const double megabytes = process.readAll().trimmed().toDouble() / 1024;
    process.waitForFinished();
    return {milliseconds, megabytes};
}

} // namespace

void benchStartup(const QString &folderOfPrograms)
{
    const QTemporaryDir settings;
    QList<Start> smallest, tamiro;
    for (int run = 0; run < 21; ++run) {
        smallest << start(folderOfPrograms + QStringLiteral("/smallest_window"), settings.path());
        tamiro << start(folderOfPrograms + QStringLiteral("/tamiro_window"), settings.path());
    }
    const Start a = median(smallest), b = median(tamiro);
    std::printf("first frame     %6.0f ms against %6.0f ms of the smallest window: %.2f times (aim: at most 1.5)\n",
                b.milliseconds, a.milliseconds, b.milliseconds / a.milliseconds);
    std::printf("resident memory %6.0f MB against %6.0f MB of the smallest window: %.2f times (aim: at most 1.6)\n",
                b.megabytes, a.megabytes, b.megabytes / a.megabytes);
}
