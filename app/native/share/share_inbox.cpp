#include "app/native/share/share_inbox.h"

#include "platform/async/background.h"
#include "platform/channels/channels_provider.h"
#include "platform/storage/files.h"

// None when it cannot be read.
static std::optional<SharedPayload> takePicture(const QString &path)
{
    try {
        const SharedImageItem picture{readFile(path)};
        QFile::remove(path);
        return picture;
    } catch (const std::exception &) {
        return {};
    }
}

static Task<std::optional<SharedPayload>> take(std::shared_ptr<Channels> channels)
{
    QVariantMap item;
    try {
        item = (co_await channels->call(u"tamiro/share"_s, u"take"_s)).toMap();
    } catch (const ChannelFailure &) {
        co_return std::nullopt;
    }
    const QVariant text = item.value(u"text"_s), path = item.value(u"imagePath"_s);
    if (text.typeId() == QMetaType::QString)
        co_return SharedTextItem{text.toString(), fromName<ShareMode>(item.value(u"mode"_s).toString())};
    if (path.typeId() == QMetaType::QString)
        co_return co_await inBackground([path = path.toString()] { return takePicture(path); });
    co_return std::nullopt;
}

constinit const Provider<ShareInbox> shareInboxProvider{
    [](Ref ref) -> ShareInbox { return [channels = ref.read(channelsProvider)] { return take(channels); }; }};
