#include "platform/desktop/push_messaging.h"

namespace {

class NoPushMessaging : public PushMessaging
{
public:
    Task<> start() override { return notAvailable<void>(); }
    Task<bool> requestPermission() override { return notAvailable<bool>(); }
    Task<QString> token() override { return notAvailable<QString>(); }
    Task<> deleteToken() override { return notAvailable<void>(); }

private:
    template <typename T>
    static Task<T> notAvailable()
    {
        return Task<T>::failed(std::make_exception_ptr(std::runtime_error("not available on this system")));
    }
};

} // namespace

std::shared_ptr<PushMessaging> createPushMessaging() { return std::make_shared<NoPushMessaging>(); }
