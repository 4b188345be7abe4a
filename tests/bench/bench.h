#pragma once
#include <QElapsedTimer>
#include <QString>

#include <algorithm>
#include <limits>

// What `make bench` measures: each function prints its own line. main.cpp calls them.
void benchDecoding();
void benchGameReading(const QString &folderOfPrograms);
void benchRandomUse(const QString &folderOfPrograms);
void benchScan();
void benchRecognition();
void benchStartup(const QString &folderOfPrograms);
void benchStudy();
void benchVoices();
void benchWordList();
void benchWriting();

// The shortest of many runs, in milliseconds: what else the machine does only ever makes a run longer.
template <typename F>
double shortestRun(F run, int times = 50)
{
    qint64 shortest = std::numeric_limits<qint64>::max();
    for (int i = 0; i < times; ++i) {
        QElapsedTimer timer;
        timer.start();
        run();
        shortest = std::min(shortest, timer.nsecsElapsed());
    }
    return double(shortest) / 1e6;
}
