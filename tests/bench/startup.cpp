#include "tests/bench/bench.h"
#include "tests/support/dev_server.h"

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

Start median(QList<Start> starts)
{
    const auto middle = [&starts](double Start::*part) {
        std::ranges::sort(starts, {}, part);
        return starts[starts.size() / 2].*part;
    };
    return {middle(&Start::milliseconds), middle(&Start::megabytes)};
}

Start start(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    QElapsedTimer timer;
    timer.start();
    process.start(QCoreApplication::applicationDirPath() + u'/' + program, arguments);
    process.waitForReadyRead();
    const double milliseconds = double(timer.nsecsElapsed()) / 1e6;
    const double megabytes = process.readAll().trimmed().toDouble() / 1024;
    process.waitForFinished();
    return {milliseconds, megabytes};
}

struct Comparison
{
    Start smallest, tamiro;
    double time() const { return tamiro.milliseconds / smallest.milliseconds; }
    double memory() const { return tamiro.megabytes / smallest.megabytes; }
};

// The medians of many starts, the two programs taking turns so that both meet the same machine.
Comparison compare(const QStringList &smallestArguments, const QStringList &tamiroArguments)
{
    QList<Start> smallest, tamiro;
    for (int run = 0; run < 21; ++run) {
        smallest << start(u"smallest_window"_s, smallestArguments);
        tamiro << start(u"tamiro_window"_s, tamiroArguments);
    }
    return {median(smallest), median(tamiro)};
}

} // namespace

void benchStartup()
{
    const QTemporaryDir settings;
    const Comparison first = compare({}, {settings.path()});
    std::printf("first frame     %6.0f ms against %6.0f ms of the smallest window: %.2f times (aim: at most 1.5)\n",
                first.tamiro.milliseconds, first.smallest.milliseconds, first.time());
    std::printf("resident memory %6.0f MB against %6.0f MB of the smallest window: %.2f times (aim: at most 1.6)\n",
                first.tamiro.megabytes, first.smallest.megabytes, first.memory());

    DevServer server;
    const QString cookies = QString::fromUtf8(server.signedIn("learner@tamiro.test").cookies());
    const Comparison words =
        compare({cookies, server.url() + u"/v1/auth/me"_s, server.url() + u"/v1/words?limit=30&locale=ko"_s},
                {settings.path(), server.url(), cookies});
    std::printf("list of words   %6.0f ms against %6.0f ms of the smallest window and two requests: %.2f times "
                "(aim: at most 1.7)\n",
                words.tamiro.milliseconds, words.smallest.milliseconds, words.time());
}

void benchStartupWith(const QString &dataFolder)
{
    const QTemporaryDir empty;
    QList<Start> with, without;
    for (int run = 0; run < 21; ++run) {
        with << start(u"tamiro_window"_s, {dataFolder});
        without << start(u"tamiro_window"_s, {empty.path()});
    }
    std::printf("first frame with 1,000 conversations %.0f ms and %.0f MB, without %.0f ms and %.0f MB\n",
                median(with).milliseconds, median(with).megabytes, median(without).milliseconds,
                median(without).megabytes);
}
