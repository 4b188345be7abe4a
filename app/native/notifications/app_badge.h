#pragma once
#include "platform/state/provider.h"

// How many cards are due, for the program's icon: 0 while nobody is signed in, nothing while it is not known.
extern const Provider<std::optional<int>> appBadgeCountProvider;
extern const Provider<std::function<void(int)>> applyAppBadgeProvider;

// The icon follows the count for as long as the returned handle lives, and the count is fetched again
// whenever the user returns to the program.
[[nodiscard]] std::shared_ptr<void> watchAppBadge(ProviderContainer &container);
