#include "app/ui/game_ocr/profiles/game_profile_ai.h"

#include "app/native/game_ocr/profiles/game_profile_controller.h"
#include "app/ui/game_ocr/ask_for_game_ai.h"
#include "platform/state/provider_watcher.h"

static bool canRead(const GameProfileState &state, const CaptureProfile &profile, const QString &provider)
{
    return state.aiAvailable && !state.aiBusy && state.aiProvider == provider && state.active &&
           state.active->id == profile.id && state.active->revision == profile.revision &&
           (state.phase == GameProfilePhase::idle || state.phase == GameProfilePhase::running);
}

static Task<> readAfterConfirmation(QPointer<ProviderContainer> container, QPointer<QObject> screen,
                                    CaptureProfile profile, QString regionId)
{
    const GameProfileState before = container->read(gameProfileProvider);
    const QString provider = before.aiProvider;
    if (provider.isEmpty() || !canRead(before, profile, provider))
        co_return;
    const auto overlays = container->read(overlaysProvider);
    if (!co_await askToSendCapture(overlays, aiProviderFromName(provider)) || !screen || !container)
        co_return;
    if (canRead(container->read(gameProfileProvider), profile, provider))
        co_await container->notifier(gameProfileProvider).readRegionWithAi(regionId).task();
}

Reply GameProfileAi::readRegion(const QVariant &profile, const QString &regionId)
{
    return readAfterConfirmation(providerContainerOf(this), this, profile.value<CaptureProfile>(), regionId);
}
