#include "app/native/notifications/push_token_service.h"

#include "api/notification_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/user_work.h"
#include "l10n/locale_settings.h"

constinit const Provider<std::shared_ptr<PushMessaging>> pushMessagingProvider{
    [](Ref) { return createPushMessaging(); }};

constinit const Provider<std::shared_ptr<PushTokenService>> pushTokenServiceProvider{
    [](Ref ref) -> std::shared_ptr<PushTokenService> {
        const auto messaging = ref.watch(pushMessagingProvider);
        if (!messaging)
            return nullptr;
        return std::make_shared<FirebasePushTokenService>(ref.watch(tamiroApiProvider), messaging, &ref.container());
    }};

static void log(const char *what, const std::exception &failure) { qInfo("[push] %s: %s", what, failure.what()); }

Task<bool> FirebasePushTokenService::ready()
{
    try {
        co_await m_messaging->start();
        co_return true;
    } catch (const std::exception &failure) {
        log("Firebase unavailable", failure);
        co_return false;
    }
}

Task<bool> FirebasePushTokenService::requestPermission()
{
    try {
        co_return co_await ready() && co_await m_messaging->requestPermission();
    } catch (const std::exception &) {
        co_return false;
    }
}

Task<QString> FirebasePushTokenService::token()
{
    if (!co_await ready())
        co_return QString();
    try {
        co_return co_await m_messaging->token();
    } catch (const std::exception &failure) {
        log("getToken failed", failure);
        co_return QString();
    }
}

Task<bool> FirebasePushTokenService::upsert(QString token)
{
    try {
        const QString locale = AppLocaleUtils::languageCode(LocaleSettings::instance().currentLocale());
        // Always "android", whatever this runs on: a backend may know no other.
        co_await m_api->notificationController()->registerToken(
            {.locale = locale, .platform = u"android"_s, .token = token});
        qInfo("[push] registered android token …%s", qPrintable(token.right(8)));
        co_return true;
    } catch (const std::exception &failure) {
        log("register failed", failure);
        co_return false;
    }
}

Task<bool> FirebasePushTokenService::registerToken()
{
    const UserWork work = m_container->read(userWorkProvider);
    const QString current = co_await token();
    if (current.isEmpty() || !work.goesOn() || !co_await upsert(current) || !work.goesOn())
        co_return false;
    m_refreshSubscription = std::make_unique<QObject>(); // in place of an earlier user's
    QObject::connect(m_messaging.get(), &PushMessaging::tokenRefreshed, m_refreshSubscription.get(),
                     [this, work](const QString &renewed) {
                         if (work.goesOn())
                             upsert(renewed).detach();
                     });
    co_return true;
}

Task<> FirebasePushTokenService::unregisterToken()
{
    const UserWork work = m_container->read(userWorkProvider);
    m_refreshSubscription.reset();
    const QString current = co_await token();
    if (current.isEmpty() || !work.goesOn())
        co_return;
    try {
        co_await m_api->notificationController()->unregisterToken(current);
    } catch (const std::exception &) {
        // the service forgets the token all the same, and the backend's messages reach nobody
    }
    try {
        co_await m_messaging->deleteToken();
    } catch (const std::exception &) {
        // the backend no longer has it
    }
}
