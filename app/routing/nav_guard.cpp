#include "app/routing/nav_guard.h"

#include <algorithm>

NavGuardRegistration NavGuardSlot::registerGuard(int tab, LeaveGuard guard, NavGuardRegistration *replaced)
{
    const auto registration = std::make_shared<const LeaveGuard>(std::move(guard));
    const auto found = std::ranges::find(m_guards, tab, &std::pair<int, NavGuardRegistration>::first);
    if (found == m_guards.end()) {
        m_guards.emplace_back(tab, registration);
        return registration;
    }
    if (replaced)
        *replaced = found->second;
    found->second = registration;
    return registration;
}

NavGuardRegistration NavGuardSlot::guardFor(int tab) const
{
    const auto found = std::ranges::find(m_guards, tab, &std::pair<int, NavGuardRegistration>::first);
    return found == m_guards.end() ? nullptr : found->second;
}

void NavGuardSlot::release(const NavGuardRegistration &registration, NavGuardRegistration restore)
{
    const auto found = std::ranges::find(m_guards, registration, &std::pair<int, NavGuardRegistration>::second);
    if (found == m_guards.end())
        return;
    if (restore)
        found->second = std::move(restore);
    else
        m_guards.erase(found);
}
