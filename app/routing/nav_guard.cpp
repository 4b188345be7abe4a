#include "app/routing/nav_guard.h"

NavGuardRegistration NavGuardSlot::registerGuard(int page, LeaveGuard guard)
{
    std::erase_if(m_guards, [](const auto &entry) { return entry.second.expired(); });
    const auto registration = std::make_shared<const LeaveGuard>(std::move(guard));
    m_guards.emplace_back(page, registration);
    return registration;
}

std::vector<NavGuardRegistration> NavGuardSlot::guardsOf(int page) const
{
    std::vector<NavGuardRegistration> guards;
    for (const auto &[owner, guard] : m_guards) {
        if (const auto registration = owner == page ? guard.lock() : nullptr)
            guards.push_back(registration);
    }
    return guards;
}
