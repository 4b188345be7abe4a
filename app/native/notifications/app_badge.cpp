#include "app/native/notifications/app_badge.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/repositories/quiz_repository.h"
#include "platform/desktop/app_badge.h"

#include <QGuiApplication>

constinit const Provider<std::optional<int>> appBadgeCountProvider{[](Ref ref) -> std::optional<int> {
    if (!ref.watch(authControllerProvider, &AuthState::isAuthenticated))
        return 0;
    return ref.watch(quizDueCountProvider, &AsyncValue<int>::value);
}};

constinit const Provider<std::function<void(int)>> applyAppBadgeProvider{
    [](Ref) -> std::function<void(int)> { return &setAppBadge; }};

std::shared_ptr<void> watchAppBadge(ProviderContainer &container)
{
    const auto apply = [&container](const std::optional<int> &, const std::optional<int> &count) {
        if (count)
            container.read(applyAppBadgeProvider)(*count);
    };
    const auto returns = std::make_shared<QObject>();
    QObject::connect(qGuiApp, &QGuiApplication::applicationStateChanged, returns.get(),
                     [&container](Qt::ApplicationState state) {
                         if (state == Qt::ApplicationActive && container.read(authControllerProvider).isAuthenticated())
                             container.invalidate(quizDueCountProvider);
                     });
    apply({}, container.read(appBadgeCountProvider));
    return std::make_shared<std::pair<std::shared_ptr<QObject>, std::shared_ptr<void>>>(
        returns, container.listen(appBadgeCountProvider, apply));
}
