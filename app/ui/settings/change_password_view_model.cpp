#include "app/ui/settings/change_password_view_model.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/auth/auth_repository.h"
#include "app/data/services/api_failure.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

Reply ChangePasswordViewModel::change(const QString &currentPassword, const QString &newPassword)
{
    return submit(currentPassword, newPassword);
}

Reply ChangePasswordViewModel::set(const QString &newPassword) { return submit({}, newPassword); }

Reply ChangePasswordViewModel::submit(const std::optional<QString> &currentPassword, const QString &newPassword)
{
    const auto changing = run([=, this] { return send(currentPassword, newPassword); });
    return orTold(ref.read(overlaysProvider), changing, [ref = ref](const std::exception_ptr &failure) {
        const auto said = apiFailureOf(failure);
        const bool isShown = ref.mounted() && said && said->code == u"INVALID_CURRENT_PASSWORD"_s;
        return isShown ? QString() : textOf("password.failed");
    });
}

Task<> ChangePasswordViewModel::send(std::optional<QString> currentPassword, QString newPassword)
{
    co_await ref.read(authRepositoryProvider)->changePassword(currentPassword, newPassword);
    co_await ref.notifier(authControllerProvider).loadSession();
}

constinit const NotifierProvider<ChangePasswordViewModel> changePasswordViewModelProvider{Life::Watched};
