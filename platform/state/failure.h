#pragma once
#include <QObject>
#include <QQmlEngine>

#include <exception>

// What went wrong, as QML hands it around. `message` is for logs; screens turn a failure into a text of their own.
class Failure
{
    Q_GADGET
    QML_VALUE_TYPE(failure)
    Q_PROPERTY(QString message READ message)
public:
    Failure() = default;
    explicit Failure(std::exception_ptr cause) : m_cause(std::move(cause)) {}
    const std::exception_ptr &cause() const { return m_cause; }
    QString message() const;
    bool operator==(const Failure &) const = default;

private:
    std::exception_ptr m_cause;
};
