#pragma once
#include "platform/async/task.h"

#include <functional>
#include <memory>
#include <vector>

// Answers whether a tab may return to its root: a screen with unsaved changes asks the user first.
using LeaveGuard = std::function<Task<bool>()>;
using NavGuardRegistration = std::shared_ptr<const LeaveGuard>;

// The leave guards of the tabs' screens, at most one for each tab.
class NavGuardSlot
{
public:
    // `replaced` receives the registration that stood there, which release() can put back.
    NavGuardRegistration registerGuard(int tab, LeaveGuard guard, NavGuardRegistration *replaced = nullptr);
    NavGuardRegistration guardFor(int tab) const;
    void release(const NavGuardRegistration &registration, NavGuardRegistration restore = {});

private:
    std::vector<std::pair<int, NavGuardRegistration>> m_guards;
};
