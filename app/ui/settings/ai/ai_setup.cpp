#include "app/ui/settings/ai/ai_setup.h"

#include "app/data/chat/ai_chat_sync.h"
#include "app/data/chat/key_storage.h"
#include "platform/async/is_a.h"

QVariantList AiSetup::models() const
{
    QVariantList options;
    for (const AiModel model : chatModels(m_settings.provider)) {
        options << QVariantMap{{u"value"_s, nameOf(model)},
                               {u"label"_s, infoOf(model).label},
                               {u"key"_s, u"ai-chat-model-"_s + nameOf(model)}};
    }
    return options;
}

constinit const Provider<AiSetup> aiSetupProvider{[](Ref ref) { return AiSetup(ref.watch(aiChatSettingsProvider)); }};

constinit const Provider<AsyncValue<std::optional<QString>>> selectedKeyProvider{
    [](Ref ref) { return ref.watch(byokKeyProviderOf(ref.watch(aiChatSettingsProvider, &AiChatSettings::provider))); }};

constinit const Provider<TextKey> aiSyncStatusTextProvider{[](Ref ref) -> TextKey {
    const auto status = ref.watch(aiChatSyncStatusProvider);
    if (status.loading)
        return "aiSetup.syncing";
    if (isA<AiArchiveConsentRequired>(status.failure))
        return "aiSetup.syncConsentRequired";
    if (status.failure)
        return "aiSetup.syncFailed";
    return status.value.value_or(std::nullopt) ? TextKey("aiSetup.syncDone") : TextKey("aiSetup.syncReady");
}};
