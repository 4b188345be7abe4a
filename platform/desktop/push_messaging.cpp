#include "platform/desktop/push_messaging.h"

std::shared_ptr<PushMessaging> createPushMessaging() { return nullptr; }
