#pragma once
#include "app/data/chat/ai_chat_settings.h"

// What a user has set up for AI, in place of the real settings.
class FixedSettings : public AiChatSettingsNotifier
{
public:
    AiChatSettings first;
    AiChatSettings build() override { return first; }
    void set(const AiChatSettings &settings)
    {
        first = settings;
        if (ref.mounted())
            setState(first);
    }
    ProviderOverride override()
    {
        return overrideWith(aiChatSettingsProvider, [self = std::static_pointer_cast<AiChatSettingsNotifier>(
                                                         shared_from_this())](Ref) { return self; });
    }
};
