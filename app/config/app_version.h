#pragma once
#include "platform/state/provider.h"

// The version of the installed application. main() gives it; read without that, it throws.
extern const Provider<QString> appVersionProvider;
