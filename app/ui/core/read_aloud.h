#pragma once
#include "platform/state/provider.h"
#include "platform/state/reply.h"

#include <QPointer>
#include <QQmlEngine>

// For QML: has a text spoken, and tells the user when that fails, whatever screen is open by then. See
// ReadAloudButton.
class ReadAloud : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(ReadAloud)
public:
    enum Surface { Word, Example };
    Q_ENUM(Surface)

    using QObject::QObject;
    static ReadAloud *qmlAttachedProperties(QObject *object) { return new ReadAloud(object); }

    Q_INVOKABLE Reply speak(const QString &text, const QString &language, Surface surface);
    // What isn't heard yet is not to be heard any more.
    Q_INVOKABLE void withdraw() const;

private:
    QPointer<ProviderContainer> m_container; // its button may go with the context that knows it
    Task<> m_speaking = Task<>::ready();
};
