#pragma once
#include "app/domain/game/capture_profile.h"
#include "app/ui/core/overlays.h"

// Asks whether something may be sent to a model. False when dismissed.
Task<bool> askForGameAi(std::shared_ptr<Overlays> overlays, QString title, QString message, QString confirmKey);
// Asks whether one capture may be sent to this provider.
Task<bool> confirmGameProfileAi(std::shared_ptr<Overlays> overlays, QString provider);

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
