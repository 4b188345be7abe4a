#include "app/ui/settings/avatar_upload_view_model.h"

#include "api/profile_client.h"
#include "app/data/api/tamiro_api.h"
#include "app/data/auth/auth_controller.h"
#include "app/ui/core/picture_file.h"
#include "app/ui/settings/avatar_picture.h"
#include "l10n/texts.h"

Reply AvatarUploadViewModel::choosePicture() { return pickAndCrop(); }

Task<std::optional<QByteArray>> AvatarUploadViewModel::pickAndCrop()
{
    const auto path = co_await ref.read(pictureFilePickerProvider)(textOf("settings.profile.changePhoto"));
    if (!path)
        co_return std::nullopt;
    co_return co_await ref.read(avatarCropperProvider)(*path);
}

Reply AvatarUploadViewModel::submit(const QByteArray &bytes)
{
    return run([=, this] { return upload(bytes); });
}

Task<> AvatarUploadViewModel::upload(QByteArray bytes)
{
    co_await ref.read(tamiroApiProvider)->avatarController()->upload(bytes);
    co_await ref.notifier(authControllerProvider).loadSession();
}

constinit const NotifierProvider<AvatarUploadViewModel> avatarUploadViewModelProvider{Life::Watched};
