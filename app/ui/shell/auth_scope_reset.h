#pragma once
#include "platform/state/container.h"

// A provider, or a family of them, that keeps something of the signed-in user.
class UserScopedCache
{
public:
    template <typename Source>
    UserScopedCache(const Source &provider)
        : m_forget([&provider](ProviderContainer &container) { container.invalidate(provider, Kept::Nothing); })
    {}
    void forget(ProviderContainer &container) const { m_forget(container); }

private:
    std::function<void(ProviderContainer &)> m_forget;
};

// Every feature names its caches here, in the source. What follows `currentUserIdProvider` by itself need not.
const std::vector<UserScopedCache> &userScopedCaches();

// Forgets them whenever another user is signed in, or nobody any more, for as long as the returned handle lives. To be
// called before anything else reacts to the signed-in state: no screen may open with what was another user's.
[[nodiscard]] std::shared_ptr<void>
watchAuthScopeReset(ProviderContainer &container, const std::vector<UserScopedCache> &caches = userScopedCaches());
