#pragma once
#include "platform/async/task.h"

#include <functional>
#include <memory>
#include <vector>

// Answers whether a page may be closed: one with unsaved changes asks the user first.
using LeaveGuard = std::function<Task<bool>()>;
// Who holds it keeps the guard in force.
using NavGuardRegistration = std::shared_ptr<const LeaveGuard>;

// In place of a page: for the sheets, which belong to none, and for what outlasts all pages, and is lost only with the
// program or at a change of user.
inline constexpr int overPages = 0, wholeProgram = -1;

// The leave guards of the open pages.
class NavGuardSlot
{
public:
    [[nodiscard]] NavGuardRegistration registerGuard(int page, LeaveGuard guard);
    std::vector<NavGuardRegistration> guardsOf(int page) const;

private:
    std::vector<std::pair<int, std::weak_ptr<const LeaveGuard>>> m_guards;
};
