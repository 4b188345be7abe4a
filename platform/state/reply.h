#pragma once
#include "platform/async/task.h"
#include "platform/state/to_qml.h"

#include <QJSValue>

// What an operation called from QML answers with:
//
//     words.notifier.setMastered(id, true).then(screen, ok => …, failure => …)
//
// The functions are called once, and only while `owner` is in use: not while it waits to be deleted. A failure nobody
// takes is reported like any task's.
class Reply
{
    Q_GADGET
    QML_VALUE_TYPE(reply)
public:
    Reply() = default;
    template <typename T>
    Reply(const Task<T> &task) : m_task(asVariant(task))
    {}

    Q_INVOKABLE void then(QObject *owner, const QJSValue &succeeded, const QJSValue &failed = {}) const;
    const Task<QVariant> &task() const { return *m_task; }

private:
    template <typename T>
    static Task<QVariant> asVariant(Task<T> task)
    {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            co_return QVariant();
        } else {
            co_return toQml(co_await task);
        }
    }
    std::optional<Task<QVariant>> m_task;
};
