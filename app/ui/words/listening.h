#pragma once
#include "app/native/listening/listen_session_view_model.h"
#include "platform/state/provider_watcher.h"

// For whoever opens the listening screen.
class Listening : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(Listening)
public:
    using QObject::QObject;
    static Listening *qmlAttachedProperties(QObject *object) { return new Listening(object); }

    // Ends what the last visit may have left of the wordbook, or of all words: the next one picks others.
    Q_INVOKABLE void forget(const QString &wordbookId) const
    {
        providerContainerOf(parent())->invalidate(listenSessionViewModelProvider(wordbookId), Kept::Nothing);
    }
};
