#include "app/ui/settings/change_password_view_model.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/auth/auth_repository.h"

Reply ChangePasswordViewModel::change(const QString &currentPassword, const QString &newPassword)
{
    return run([=, this] { return submit(currentPassword, newPassword); });
}

Reply ChangePasswordViewModel::set(const QString &newPassword)
{
    return run([=, this] { return submit({}, newPassword); });
}

Task<> ChangePasswordViewModel::submit(std::optional<QString> currentPassword, QString newPassword)
{
    co_await ref.read(authRepositoryProvider)->changePassword(currentPassword, newPassword);
    co_await ref.notifier(authControllerProvider).loadSession();
}

constinit const NotifierProvider<ChangePasswordViewModel> changePasswordViewModelProvider{Life::Watched};
