#include "platform/http/proxies.h"

#include "platform/async/own_thread.h"
#include "platform/http/network_changes.h"

#include <QHostAddress>

#include <map>
#include <mutex>
#include <system_error>

// The development server is there, and no proxy leads to it.
static bool isThisMachine(const QString &host)
{
    return host == QStringLiteral("localhost") || QHostAddress(host).isLoopback();
}

static Task<QNetworkProxy> lookFor(QUrl address)
{
    const auto proxies = std::make_shared<QList<QNetworkProxy>>();
    try {
        co_await onOwnThread(QStringLiteral("proxy"), [address, proxies] {
            *proxies = QNetworkProxyFactory::proxyForQuery(QNetworkProxyQuery(address));
        });
    } catch (const std::system_error &) {
        // the machine has no room for another thread: most need no proxy
    }
    co_return proxies->value(0, QNetworkProxy::NoProxy);
}

// The interface thread's own.
static std::map<QUrl, Task<QNetworkProxy>> known;

Task<QNetworkProxy> proxyFor(const QUrl &address)
{
    if (isThisMachine(address.host()))
        return Task<QNetworkProxy>::ready(QNetworkProxy::NoProxy);
    static std::once_flag once;
    std::call_once(once, &whenNetworkChanges, &forgetProxies);
    const QUrl host =
        address.adjusted(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
    const auto proxy = known.find(host);
    return proxy != known.end() ? proxy->second : known.emplace(host, lookFor(host)).first->second;
}

void forgetProxies() { known.clear(); }
