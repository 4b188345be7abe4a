#include "platform/channels/channels_provider.h"

namespace {

class NoChannels : public Channels
{
public:
    Task<QVariant> call(const QString &, const QString &, const QVariantMap &) override
    {
        return Task<QVariant>::failed(std::make_exception_ptr(UnknownMethod()));
    }
    std::shared_ptr<void> listen(const QString &, Listener) override { return nullptr; }
};

} // namespace

constinit const Provider<std::shared_ptr<Channels>> channelsProvider{
    [](Ref) -> std::shared_ptr<Channels> { return std::make_shared<NoChannels>(); }};
