#pragma once
#include "api/date_time.h"
#include "platform/state/provider.h"

#include <functional>

// The time now, in UTC. Whatever depends on the time asks here, so that a test can stop it:
// `overrideWith(clockProvider, [](Ref) { return Clock([] { return noon; }); })`.
using Clock = std::function<DateTime()>;
extern const Provider<Clock> clockProvider;
