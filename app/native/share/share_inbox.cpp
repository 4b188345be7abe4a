#include "app/native/share/share_inbox.h"

#include "platform/async/background.h"
#include "platform/channels/channels_provider.h"

#include <QFile>

using namespace Qt::StringLiterals;

// None when it cannot be read.
static std::optional<SharedPayload> takePicture(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return {};
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError)
        return {};
    file.remove();
    return SharedImageItem{bytes};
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
