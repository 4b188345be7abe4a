#pragma once
#include "app/data/auth/auth_controller.h"

#include <QPointer>

// For work that goes on after a wait: its user may have signed out, and the next request would go to the session of
// another.
//
//     const SameUser user(ref.container());
//     co_await …;
//     user.require();
class SameUser
{
public:
    explicit SameUser(ProviderContainer &container)
        : m_container(&container), m_userId(container.read(currentUserIdProvider))
    {}
    bool isHere() const { return m_container && m_container->read(currentUserIdProvider) == m_userId; }
    void require() const
    {
        if (!isHere())
            throw std::runtime_error("the user has changed");
    }

private:
    QPointer<ProviderContainer> m_container;
    QString m_userId;
};
