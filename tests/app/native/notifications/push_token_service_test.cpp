#include "api/tamiro_api_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/native/notifications/push_token_service.h"
#include "l10n/locale_settings.h"
#include "platform/async/wait_for.h"
#include "tests/support/prepared_client.h"
#include "tests/support/test_auth.h"

#include <QTest>

namespace {

class FakeMessaging : public PushMessaging
{
public:
    Task<> start() override { co_return; }
    Task<bool> requestPermission() override { co_return permitted; }
    Task<QString> token() override { co_return present; }
    Task<> deleteToken() override
    {
        present.clear();
        co_return;
    }
    bool permitted = true;
    QString present = u"device-token-1"_s;
};

} // namespace

class PushTokenServiceTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init()
    {
        http = std::make_shared<PreparedClient>("{\"ok\":true}");
        messaging = std::make_shared<FakeMessaging>();
        LocaleSettings::instance().setLocale(AppLocale::en);
    }

    void registersAndFollowsNewTokens()
    {
        const auto container = containerWith(messaging);
        const auto service = container->read(pushTokenServiceProvider);
        QVERIFY(waitFor(service->requestPermission()));
        QVERIFY(waitFor(service->registerToken()));
        QVERIFY(waitFor(service->registerToken()));
        http->requests.clear();
        Q_EMIT messaging->tokenRefreshed(u"device-token-2"_s);
        QTRY_COMPARE(http->lines(), QByteArrayList{"POST /v1/notifications/push-tokens "
                                                   R"({"locale":"en","platform":"android","token":"device-token-2"})"});

        waitFor(service->unregisterToken());
        QCOMPARE(http->lines().last(), "DELETE /v1/notifications/push-tokens?token=device-token-1");
        QVERIFY(messaging->present.isEmpty());
        http->requests.clear();
        Q_EMIT messaging->tokenRefreshed(u"device-token-3"_s);
        waitFor(service->unregisterToken());
        QCOMPARE(http->lines(), QByteArrayList());
    }

    void aRefusedRegistrationLeavesNothingBehind()
    {
        http = std::make_shared<PreparedClient>("{}", 500);
        const auto container = containerWith(messaging);
        const auto service = container->read(pushTokenServiceProvider);
        QVERIFY(!waitFor(service->registerToken()));
        http->requests.clear();
        Q_EMIT messaging->tokenRefreshed(u"device-token-2"_s);
        waitFor(nextTurn());
        QCOMPARE(http->lines(), QByteArrayList());
    }

    void thereIsNoneWithoutAPushService() { QVERIFY(!containerWith(nullptr)->read(pushTokenServiceProvider)); }

private:
    std::unique_ptr<ProviderContainer> containerWith(std::shared_ptr<PushMessaging> service) const
    {
        const auto api = std::make_shared<TamiroApiClient>(http);
        return std::make_unique<ProviderContainer>(
            std::vector{std::make_shared<TestAuth>(u"anna"_s)->override(),
                        overrideWith(tamiroApiProvider, [api](Ref) { return api; }),
                        overrideWith(pushMessagingProvider, [service](Ref) { return service; })});
    }

    std::shared_ptr<PreparedClient> http;
    std::shared_ptr<FakeMessaging> messaging;
};

QTEST_GUILESS_MAIN(PushTokenServiceTest)
#include "push_token_service_test.moc"
