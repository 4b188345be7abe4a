#pragma once
#include "platform/async/task.h"

#include <QEventLoop>

// Runs the event loop until the task has ended: for tests, never in between.
template <typename T>
T waitFor(const Task<T> &task)
{
    if (!task.isDone()) {
        QEventLoop loop;
        task.whenDone([&loop](const Task<T> &) { loop.quit(); });
        loop.exec();
    }
    return task.result();
}
