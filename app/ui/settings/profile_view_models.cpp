#include "app/ui/settings/profile_view_models.h"

#include "api/profile_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/same_user.h"

Reply ProfileSaveViewModel::update(const QString &nickname, int jlptLevel)
{
    const auto level = jlptLevel > 0 ? std::optional(jlptLevel) : std::nullopt;
    return run([=, this] { return save(nickname.trimmed(), level); });
}

Task<> ProfileSaveViewModel::save(QString nickname, std::optional<int> jlptLevel)
{
    const SameUser user(ref.container());
    co_await ref.read(tamiroApiProvider)->profileController()->update({.jlptLevel = jlptLevel, .nickname = nickname});
    if (!user.isHere())
        co_return;
    ref.invalidate(userJlptLevelProvider);
    co_await ref.notifier(authControllerProvider).loadSession();
}

constinit const NotifierProvider<ProfileSaveViewModel> profileSaveViewModelProvider{Life::Watched};
