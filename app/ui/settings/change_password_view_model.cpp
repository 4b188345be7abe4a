#include "app/ui/settings/change_password_view_model.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/auth/auth_repository.h"
#include "app/ui/settings/account_error.h"
#include "l10n/texts.h"

Reply ChangePasswordViewModel::change(const QString &currentPassword, const QString &newPassword)
{
    return submit(currentPassword, newPassword);
}

Reply ChangePasswordViewModel::set(const QString &newPassword) { return submit({}, newPassword); }

Reply ChangePasswordViewModel::submit(const std::optional<QString> &currentPassword, const QString &newPassword)
{
    const auto changing = run([=, this] { return send(currentPassword, newPassword); });
    return orToldByField(ref, changing, &AccountError::changePasswordFieldError,
                         [](const QVariant &) { return textOf("password.failed"); });
}

Task<> ChangePasswordViewModel::send(std::optional<QString> currentPassword, QString newPassword)
{
    co_await ref.read(authRepositoryProvider)->changePassword(currentPassword, newPassword);
    co_await ref.notifier(authControllerProvider).loadSession();
}

constinit const NotifierProvider<ChangePasswordViewModel> changePasswordViewModelProvider{Life::Watched};
