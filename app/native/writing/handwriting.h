#pragma once
#include "platform/state/provider.h"

// Whether answers can be written by hand, and whether what recognises them is ready.
extern const Provider<bool> handwritingSupportedProvider;
extern const FutureProvider<bool> handwritingModelReadyProvider;
