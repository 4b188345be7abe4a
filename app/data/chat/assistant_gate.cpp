#include "app/data/chat/assistant_gate.h"

#include "app/data/chat/key_storage.h"

AssistantGate assistantGateFor(const AsyncValue<std::optional<QString>> &key, const AiChatSettings &settings)
{
    if (!settings.useAi)
        return AssistantGate::intro;
    if (!settings.providerConsented())
        return AssistantGate::openAiConsentMissing;
    if (key.loading)
        return AssistantGate::openAiKeyChecking;
    const bool hasKey = !key.failure && key.value && *key.value;
    return hasKey ? AssistantGate::chat : AssistantGate::openAiKeyMissing;
}

constinit const Provider<AssistantGate> assistantGateProvider{[](Ref ref) {
    const AiChatSettings settings = ref.watch(aiChatSettingsProvider);
    // The key service is asked only once the learner has agreed to everything else.
    const bool needsKey = settings.useAi && settings.providerConsented();
    return assistantGateFor(needsKey ? ref.watch(byokKeyProviderOf(settings.provider))
                                     : AsyncValue<std::optional<QString>>::data({}),
                            settings);
}};
