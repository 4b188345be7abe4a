#pragma once
#include "platform/state/reply.h"

#include <QQmlEngine>

// Has a region read by a model once the user has agreed.
class GameProfileAi : public QObject
{
    Q_OBJECT
    QML_ELEMENT
public:
    using QObject::QObject;
    // Nothing happens when the profile or the provider is another one by then; the profiles' state tells of failures.
    Q_INVOKABLE Reply readRegion(const QVariant &profile, const QString &regionId);
};
