#pragma once
#include <QUrl>
#include <qqmlintegration.h>

// Opens a web page in the browser; the one way in which the assistant does so. When that cannot be, the user is told.
// `asker` belongs to the screen that the link stands in.
void openAssistantLink(const QObject *asker, const QUrl &address);

// For QML: `AssistantLink.open(address)`.
class AssistantLink : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(AssistantLink)
public:
    using QObject::QObject;
    static AssistantLink *qmlAttachedProperties(QObject *object) { return new AssistantLink(object); }
    Q_INVOKABLE void open(const QUrl &address) const { openAssistantLink(parent(), address); }
};
