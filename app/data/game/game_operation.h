#pragma once
#include "app/data/auth/same_user.h"
#include "app/data/game/game_dictionary_repository.h"
#include "platform/async/ended.h"

// What is done for one user: only as long as they are signed in, and the caller wants it.
class GameOperation
{
public:
    GameOperation(const QPointer<ProviderContainer> &container, QString account,
                  GameDictionaryRepository::IsCurrent isCurrent = {})
        : m_container(container), m_user(container ? std::optional<SameUser>(*container) : std::nullopt),
          m_account(std::move(account)), m_isCurrent(std::move(isCurrent))
    {}
    const QString &account() const { return m_account; }

    void require() const
    {
        const bool isSameUser = isStillSignedIn(m_container, m_account) && m_user->isHere();
        if (!isSameUser || (m_isCurrent && !m_isCurrent()))
            throw GameDictionaryFailure(QStringLiteral("accountChanged"));
    }

    // The result of the task that `start` gives. What comes of it for a former user is an "accountChanged", whatever it
    // was.
    template <typename Start>
    auto checked(Start start) const -> std::invoke_result_t<Start>
    {
        return follow(*this, std::move(start));
    }

private:
    template <typename Start>
    static std::invoke_result_t<Start> follow(GameOperation operation, Start start)
    {
        operation.require();
        const auto task = start();
        co_await ended(task);
        operation.require();
        co_return task.result();
    }

    QPointer<ProviderContainer> m_container;
    std::optional<SameUser> m_user;
    QString m_account;
    GameDictionaryRepository::IsCurrent m_isCurrent;
};
