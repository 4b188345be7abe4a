#pragma once
#include "platform/state/container.h"

// Keeps reading of games going whichever screen is shown, for as long as the returned handle lives: it carries out what
// hotkeys and the window above the game ask for, and tells that window the language and the theme. It begins when the
// game reading tab is first opened: nothing can ask for anything before.
[[nodiscard]] std::shared_ptr<void> watchDesktopGameEvents(ProviderContainer &container);
