#pragma once
#include "app/data/auth/auth_controller.h"

#include <QPointer>

// For work that goes on after a wait: its user may have signed out, and the next request would go to the session of
// another. Who has signed in again is another, too: what was begun before knows nothing of that.
//
//     const SameUser user(ref.container());
//     co_await …;
//     user.require();
class SameUser
{
public:
    explicit SameUser(ProviderContainer &container)
        : m_container(&container), m_userId(container.read(currentUserIdProvider)), m_signIns(signIns())
    {}
    const QString &id() const { return m_userId; } // empty for nobody
    bool isHere() const
    {
        return m_container && m_container->read(currentUserIdProvider) == m_userId && signIns() == m_signIns;
    }
    void require() const
    {
        if (!isHere())
            throw std::runtime_error("the user has changed");
    }

private:
    int signIns() const { return m_container->notifier(authControllerProvider).signIns(); }

    QPointer<ProviderContainer> m_container;
    QString m_userId;
    int m_signIns;
};
