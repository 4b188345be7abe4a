#pragma once
#include "platform/state/action.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

// Tells of its failures, but for a wrong password, which the page shows beside its field.
class ChangePasswordViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    Q_INVOKABLE Reply change(const QString &currentPassword, const QString &newPassword);
    // For an account that has no password yet.
    Q_INVOKABLE Reply set(const QString &newPassword);

private:
    Task<> send(std::optional<QString> currentPassword, QString newPassword);
    Reply submit(const std::optional<QString> &currentPassword, const QString &newPassword);
};
extern const NotifierProvider<ChangePasswordViewModel> changePasswordViewModelProvider;

PROVIDER_WATCHER(ChangePasswordAction, changePasswordViewModelProvider);
