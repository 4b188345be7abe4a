#pragma once
#include "platform/state/container.h"

class QWindow;

// Asks before the window is closed over unsaved changes, for as long as the returned handle lives. Nothing holds the
// program up when the system ends it.
[[nodiscard]] std::shared_ptr<void> askBeforeClosing(QWindow &window, ProviderContainer &container);
