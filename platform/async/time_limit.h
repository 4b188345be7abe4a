#pragma once
#include "platform/async/task.h"

#include <chrono>
#include <stdexcept>

struct TimedOut : std::runtime_error
{
    TimedOut() : std::runtime_error("it took too long") {}
};

// The task's result, or a TimedOut when it is not there in time. The task itself goes on.
template <typename T>
Task<T> withTimeLimit(const Task<T> &task, std::chrono::milliseconds limit)
{
    const Completer<T> first;
    task.whenDone([first](const Task<T> &done) {
        if (const auto failure = done.failure())
            return first.fail(failure);
        if constexpr (std::is_void_v<T>)
            first.complete();
        else
            first.complete(done.result());
    });
    if (!first.isDone())
        sleepFor(int(limit.count())).whenDone([first](const Task<> &) {
            first.fail(std::make_exception_ptr(TimedOut()));
        });
    return first.task();
}
