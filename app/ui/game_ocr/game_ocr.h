#pragma once
#include "app/native/game_ocr/game_ocr_controller.h"
#include "platform/state/provider_watcher.h"

// Where reading the screen stands, and the commands for it.
class GameOcr : public ProviderWatcher
{
    Q_OBJECT
    QML_ELEMENT
public:
    GameOcr() : ProviderWatcher(watching(gameOcrControllerProvider)) {}
};
