#include "app/ui/settings/profile_view_models.h"

#include "api/profile_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"

Reply ProfileSaveViewModel::update(const QString &nickname, int jlptLevel)
{
    const auto level = jlptLevel > 0 ? std::optional(jlptLevel) : std::nullopt;
    return run([=, this] { return save(nickname.trimmed(), level); });
}

Task<> ProfileSaveViewModel::save(QString nickname, std::optional<int> jlptLevel)
{
    const UserWork work = ref.read(userWorkProvider);
    co_await ref.read(tamiroApiProvider)->profileController()->update({.jlptLevel = jlptLevel, .nickname = nickname});
    if (!work.goesOn())
        co_return;
    ref.invalidate(userJlptLevelProvider);
    co_await ref.notifier(authControllerProvider).loadSession();
}

constinit const NotifierProvider<ProfileSaveViewModel> profileSaveViewModelProvider{Life::Watched};
