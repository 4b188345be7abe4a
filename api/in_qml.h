#pragma once
#include "api/json.h"

#include <QVariant>

// Fields as QML reads them: a time is a Date, an empty optional is undefined.
inline QDateTime inQml(const DateTime &value) { return value.toQDateTime(); }
inline QVariant inQml(const std::optional<DateTime> &value) { return value ? value->toQDateTime() : QVariant(); }
template <typename T>
QVariant inQml(const std::optional<T> &value)
{
    return value ? QVariant::fromValue(*value) : QVariant();
}
