#pragma once
#include "platform/desktop/push_messaging.h"
#include "platform/state/provider.h"

class TamiroApiClient;

// Lets the backend send study reminders to this device. Nothing here fails: what did not work answers false.
class PushTokenService : public KeptAlive
{
public:
    virtual Task<bool> requestPermission() = 0;
    virtual Task<bool> registerToken() = 0;
    virtual Task<> unregisterToken() = 0;
};
// None where the system has no service for it.
extern const Provider<std::shared_ptr<PushTokenService>> pushTokenServiceProvider;

class FirebasePushTokenService : public PushTokenService
{
public:
    FirebasePushTokenService(std::shared_ptr<TamiroApiClient> api, std::shared_ptr<PushMessaging> messaging,
                             QPointer<ProviderContainer> container)
        : m_api(std::move(api)), m_messaging(std::move(messaging)), m_container(std::move(container))
    {}
    Task<bool> requestPermission() override;
    Task<bool> registerToken() override;
    Task<> unregisterToken() override;

private:
    Task<bool> ready();
    Task<QString> token();
    Task<bool> upsert(QString token);

    const std::shared_ptr<TamiroApiClient> m_api;
    const std::shared_ptr<PushMessaging> m_messaging;
    const QPointer<ProviderContainer> m_container;
    std::unique_ptr<QObject> m_refreshSubscription; // new tokens are registered for as long as it lives
};

extern const Provider<std::shared_ptr<PushMessaging>> pushMessagingProvider;
