#pragma once
#include "app/data/auth/jlpt_level.h"
#include "platform/state/action.h"
#include "platform/state/provider_watcher.h"
#include "platform/state/reply.h"

class ProfileSaveViewModel : public ActionNotifier
{
    Q_OBJECT
public:
    // A level of 0 leaves the one that the backend has.
    Q_INVOKABLE Reply update(const QString &nickname, int jlptLevel);

private:
    Task<> save(QString nickname, std::optional<int> jlptLevel);
};
extern const NotifierProvider<ProfileSaveViewModel> profileSaveViewModelProvider;

PROVIDER_WATCHER(ProfileLevel, profileLevelProvider);
PROVIDER_WATCHER(ProfileSaveAction, profileSaveViewModelProvider);
