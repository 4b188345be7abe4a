#pragma once
#include "app/native/game_ocr/game_ocr_controller.h"
#include "platform/state/provider_watcher.h"

// Where reading the screen stands, and the commands for it.
PROVIDER_WATCHER(GameOcr, gameOcrControllerProvider);
