#pragma once
#include "platform/state/async_value.h"
#include "platform/state/failure.h"

#include <QVariant>

// An AsyncValue as QML sees it.
class AsyncState
{
    Q_GADGET
    QML_VALUE_TYPE(asyncState)
    Q_PROPERTY(bool loading MEMBER loading)
    Q_PROPERTY(bool hasValue READ hasValue)
    Q_PROPERTY(bool hasFailure READ hasFailure)
    Q_PROPERTY(QVariant value MEMBER value)
    Q_PROPERTY(Failure failure MEMBER failure)
public:
    bool loading = false;
    QVariant value;
    Failure failure;
    bool hasValue() const { return value.isValid(); }
    bool hasFailure() const { return failure.cause() != nullptr; }
};

// What QML gets for a value: an empty optional is undefined.
template <typename T>
QVariant toQml(const T &value)
{
    return QVariant::fromValue(value);
}
template <typename T>
QVariant toQml(const std::optional<T> &value)
{
    return value ? toQml(*value) : QVariant();
}
template <typename T>
QVariant toQml(const AsyncValue<T> &value)
{
    AsyncState state;
    state.loading = value.loading && !value.quiet;
    state.value = toQml(value.value);
    state.failure = Failure(value.failure);
    return QVariant::fromValue(state);
}
template <>
inline QVariant toQml(const QVariant &value)
{
    return value;
}
