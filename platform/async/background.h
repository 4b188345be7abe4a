#pragma once
#include "platform/async/task.h"

#include <QCoreApplication>
#include <QThreadPool>

// Runs `work` on a worker thread and brings its result, or what it threw, back to this one.
// `work` must own everything it touches.
template <typename F>
auto inBackground(F work) -> Task<std::invoke_result_t<F>>
{
    using Result = std::invoke_result_t<F>;
    const Completer<Result> completer;
    QThreadPool::globalInstance()->start([completer, work = std::move(work)]() mutable {
        auto deliver = [&completer](auto settle) {
            QMetaObject::invokeMethod(
                qApp, [completer, settle = std::move(settle)]() mutable { settle(completer); }, Qt::QueuedConnection);
        };
        try {
            if constexpr (std::is_void_v<Result>) {
                work();
                deliver([](const Completer<Result> &to) { to.complete(); });
            } else {
                deliver([value = work()](const Completer<Result> &to) mutable { to.complete(std::move(value)); });
            }
        } catch (...) {
            deliver([failure = std::current_exception()](const Completer<Result> &to) { to.fail(failure); });
        }
    });
    return completer.task();
}
