#include "app/routing/navigator.h"

#include "platform/state/provider_watcher.h"

static std::shared_ptr<Router> routerOf(const QObject *user)
{
    ProviderContainer *container = providerContainerOf(user);
    return container ? container->read(routerProvider) : nullptr;
}

Router *Navigator::router() const
{
    const auto router = routerOf(parent());
    if (router)
        QJSEngine::setObjectOwnership(router.get(), QJSEngine::CppOwnership);
    return router.get();
}

void Navigator::go(const QString &location, const QVariant &extra) { router()->go(location, extra); }
Reply Navigator::push(const QString &location, const QVariant &extra) { return router()->push(location, extra); }
void Navigator::replace(const QString &location, const QVariant &extra) { router()->replace(location, extra); }
void Navigator::pushReplacement(const QString &location, const QVariant &extra)
{
    router()->pushReplacement(location, extra);
}
bool Navigator::pop(const QVariant &result) { return router()->pop(result); }
bool Navigator::canPop() const { return router()->canPop(); }
void Navigator::selectTab(int tab) { router()->selectTab(tab).detach(); }

void LeaveGuardItem::componentComplete()
{
    m_router = routerOf(this);
    if (!m_router || !m_router->showsTabs())
        return;
    m_registration = m_router->navGuards().registerGuard(
        m_router->currentTab(), [item = QPointer(this)] { return ask(item); }, &m_replaced);
}

LeaveGuardItem::~LeaveGuardItem()
{
    if (m_registration)
        m_router->navGuards().release(m_registration, m_replaced);
}

Task<bool> LeaveGuardItem::ask(QPointer<LeaveGuardItem> item)
{
    if (!item || !item->m_mayLeave.isCallable())
        co_return true;
    const QVariant answer = item->m_mayLeave.call().toVariant();
    if (answer.canConvert<Reply>() && answer.metaType() == QMetaType::fromType<Reply>())
        co_return (co_await answer.value<Reply>().task()).toBool();
    co_return answer.toBool();
}
