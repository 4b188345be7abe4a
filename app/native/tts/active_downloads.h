#pragma once
#include "platform/state/provider.h"

// How many packs of voices are being downloaded; one that is paused doesn't count.
extern const Provider<int> activeDownloadsProvider;
