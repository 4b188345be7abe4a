#include "api/study.h"
#include "api/tamiro_api_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"
#include "app/data/repositories/quiz_repository.h"
#include "app/native/notifications/app_badge.h"
#include "tests/support/prepared_client.h"

#include <QGuiApplication>
#include <QTest>

namespace {

class FakeAuth : public AuthController
{
public:
    AuthState build() override { return AuthState::Unauthenticated; }
    using AuthController::setState;
};

} // namespace

class AppBadgeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void followsTheDueCards()
    {
        const auto http = std::make_shared<PreparedClient>();
        http->answer(jsonText(toJson(DueCountResponse{.count = 7})));
        http->answer(jsonText(toJson(DueCountResponse{.count = 5})));
        const auto api = std::make_shared<TamiroApiClient>(http);
        const auto auth = std::make_shared<FakeAuth>();
        QList<int> shown;
        ProviderContainer container(
            {overrideWith(tamiroApiProvider, [api](Ref) { return api; }),
             overrideWith(authControllerProvider, [auth](Ref) -> std::shared_ptr<AuthController> { return auth; }),
             overrideWith(applyAppBadgeProvider, [&shown](Ref) -> std::function<void(int)> {
                 return [&shown](int count) { shown << count; };
             })});
        const auto watching = watchAppBadge(container);
        returnToTheProgram();
        QCOMPARE(shown, QList<int>{0});
        QVERIFY(http->requests.isEmpty());

        auth->setState(AuthState(AuthUserResponse{.id = u"user"_s}));
        QTRY_COMPARE(shown, QList<int>({0, 7}));
        returnToTheProgram();
        QTRY_COMPARE(shown, QList<int>({0, 7, 5}));
        auth->setState(AuthState::Unauthenticated);
        QTRY_COMPARE(shown, QList<int>({0, 7, 5, 0}));
    }

private:
    static void returnToTheProgram()
    {
        Q_EMIT qGuiApp->applicationStateChanged(Qt::ApplicationInactive);
        Q_EMIT qGuiApp->applicationStateChanged(Qt::ApplicationActive);
    }
};

QTEST_MAIN(AppBadgeTest)
#include "app_badge_test.moc"
