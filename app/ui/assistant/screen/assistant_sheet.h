#pragma once
#include "platform/state/reply.h"

#include <QQmlEngine>

// The assistant over any screen, which keeps its place: `AssistantSheets.show(AskAi.wordScope(word.id), question)`
class AssistantSheets : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("attached to any object")
    QML_ATTACHED(AssistantSheets)
public:
    using QObject::QObject;
    static AssistantSheets *qmlAttachedProperties(QObject *object) { return new AssistantSheets(object); }
    // Answers when it is closed. `fresh` begins a new conversation.
    Q_INVOKABLE Reply show(const QVariant &scope, const QString &question = {}, bool fresh = false) const;
};
