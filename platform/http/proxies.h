#pragma once
#include "platform/async/task.h"

#include <QNetworkProxy>
#include <QUrl>

// Through which proxy the system wants an address reached. It may take seconds to find out: it is asked on another
// thread, once for each host, and again when the network has changed.
Task<QNetworkProxy> proxyFor(const QUrl &address);

void forgetProxies();
