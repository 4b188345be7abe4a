#pragma once
#include "app/config/env.h"

// The preference that holds the identifier of a user's active capture profile.
inline QString gameProfileChoiceKey(const QString &userId)
{
    return QStringLiteral("game_ocr_profile_v1:%1:%2").arg(Env::flavorName(), userId);
}
