#include "platform/state/reply.h"

#include <QPointer>
#include <QQmlEngine>

void Reply::then(QObject *owner, const QJSValue &succeeded, const QJSValue &failed) const
{
    if (!m_task || !owner)
        return;
    m_task->whenDone([owner = QPointer(owner), succeeded, failed](const Task<QVariant> &done) {
        QJSEngine *engine = owner ? qjsEngine(owner) : nullptr;
        if (!engine)
            return;
        const auto call = [engine](const QJSValue &function, const QVariant &argument) {
            const QJSValue result = function.call({engine->toScriptValue(argument)});
            if (result.isError())
                qWarning("%s:%d: %s", qPrintable(result.property(QStringLiteral("fileName")).toString()),
                         result.property(QStringLiteral("lineNumber")).toInt(), qPrintable(result.toString()));
        };
        if (failed.isCallable()) {
            if (const auto failure = done.failure())
                return call(failed, QVariant::fromValue(Failure(failure)));
        }
        try {
            const QVariant value = done.result();
            if (succeeded.isCallable())
                call(succeeded, value);
        } catch (...) {
            detail::reportUnobservedFailure(std::current_exception());
        }
    });
}
