#include "platform/http/network_changes.h"

#include <QtGlobal>

#ifndef Q_OS_WIN
// The proxy is a setting there, whatever the network.
void whenNetworkChanges(void (*)()) {}
#endif
