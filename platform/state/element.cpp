#include "platform/state/element.h"

#include "platform/state/container.h"

namespace detail {

std::shared_ptr<Element> Element::Watch::current() const
{
    auto element = dependent.lock();
    return element && !element->m_disposed && element->m_buildNumber == build ? element : nullptr;
}

void Element::ensureBuilt()
{
    if (m_disposed || m_freshness == Freshness::Fresh)
        return;
    if (m_building)
        throw std::logic_error("a provider depends on itself");
    const auto self = shared_from_this();
    if (m_freshness == Freshness::Uncertain) {
        // Every dependency that did change says so, and makes this one stale.
        for (const auto &dependency : std::vector(m_dependencies)) {
            dependency->ensureBuilt();
            if (m_freshness == Freshness::Stale)
                break;
        }
        if (m_freshness == Freshness::Uncertain)
            m_freshness = Freshness::Fresh;
    }
    if (m_freshness == Freshness::Fresh)
        return;

    runOnDispose();
    ++m_buildNumber;
    m_freshness = Freshness::Fresh;
    m_previousDependencies.insert(m_previousDependencies.end(), m_dependencies.begin(), m_dependencies.end());
    m_dependencies.clear();
    m_building = true;
    build();
    m_building = false;
    settleLater();
}

void Element::invalidate(Kept kept)
{
    if (m_disposed)
        return;
    becomeStale();
    if (kept == Kept::Nothing)
        forgetValue();
}

void Element::settleTurn()
{
    if (m_disposed)
        return;
    if (isWatched())
        ensureBuilt();
    else if (m_life == Life::Watched && m_holders == 0)
        dispose();
}

void Element::dispose()
{
    if (m_disposed)
        return;
    const auto self = shared_from_this();
    for (const auto &watch : std::vector(m_watches)) {
        if (const auto dependent = watch.current())
            dependent->dispose();
    }
    if (m_disposed)
        return;
    m_disposed = true;
    runOnDispose();
    disposed();
    release(std::exchange(m_dependencies, {}));
    releasePreviousDependencies();
    if (m_container)
        m_container->remove(this);
    m_container = nullptr;
}

void Element::addWatch(const std::shared_ptr<Element> &dependent, Concern concern)
{
    std::erase_if(m_watches, [](const Watch &watch) { return !watch.current(); });
    m_watches.push_back({dependent, dependent->m_buildNumber, std::move(concern)});
    dependent->m_dependencies.push_back(shared_from_this());
    ++m_holders;
}

void Element::removeListener()
{
    --m_listeners;
    settleLater();
}

void Element::tellDependents(const void *previous, const void *next)
{
    for (const auto &watch : std::vector(m_watches)) {
        const auto dependent = watch.current();
        if (dependent && (!previous || !next || watch.concern(previous, next)))
            dependent->becomeStale();
    }
}

void Element::reportFailure(const std::exception_ptr &failure)
{
    if (m_container)
        Q_EMIT m_container->providerDidFail(failure);
}

void Element::releasePreviousDependencies() { release(std::exchange(m_previousDependencies, {})); }

void Element::settleLater()
{
    if (m_container && !m_disposed && (m_life == Life::Watched || m_freshness != Freshness::Fresh))
        m_container->settleLater(shared_from_this());
}

void Element::becomeStale()
{
    const bool wasFresh = m_freshness == Freshness::Fresh;
    m_freshness = Freshness::Stale;
    if (wasFresh)
        loosenDependents();
}

void Element::becomeUncertain()
{
    if (m_freshness != Freshness::Fresh)
        return;
    m_freshness = Freshness::Uncertain;
    loosenDependents();
}

void Element::loosenDependents()
{
    if (isWatched())
        settleLater();
    for (const auto &watch : std::vector(m_watches)) {
        if (const auto dependent = watch.current())
            dependent->becomeUncertain();
    }
}

void Element::runOnDispose()
{
    for (const auto &action : std::exchange(m_onDispose, {}))
        action();
}

void Element::release(std::vector<std::shared_ptr<Element>> dependencies)
{
    for (const auto &dependency : dependencies) {
        --dependency->m_holders;
        dependency->settleLater();
    }
}

} // namespace detail
