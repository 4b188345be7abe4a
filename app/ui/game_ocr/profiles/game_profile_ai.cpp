#include "app/ui/game_ocr/profiles/game_profile_ai.h"

#include "app/domain/chat/ai_provider.h"
#include "app/ui/game_ocr/profiles/game_profile_controller.h"
#include "l10n/texts.h"

using namespace Qt::StringLiterals;

Task<bool> askForGameAi(std::shared_ptr<Overlays> overlays, QString title, QString message, QString confirmKey)
{
    const QVariant agreed =
        co_await overlays->showDialog({qmlType(u"Tamiro.GameOcr"_s, u"GameAiDialog"_s),
                                       {{u"title"_s, title}, {u"message"_s, message}, {u"confirmKey"_s, confirmKey}}});
    co_return agreed.toBool();
}

Task<bool> confirmGameProfileAi(std::shared_ptr<Overlays> overlays, QString provider)
{
    const AiProvider chosen = aiProviderFromName(provider);
    return askForGameAi(overlays, textOf("gameOcr.aiConfirmTitle"),
                        textOf("gameOcr.aiConfirmMessage",
                               {{"provider", infoOf(fixedModel(chosen)).label}, {"vendor", infoOf(chosen).company}}),
                        u"game-profile-ai-confirm"_s);
}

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
    if (!co_await confirmGameProfileAi(container->read(overlaysProvider), provider) || !screen || !container)
        co_return;
    if (canRead(container->read(gameProfileProvider), profile, provider))
        co_await container->notifier(gameProfileProvider).readRegionWithAi(regionId).task();
}

Reply GameProfileAi::readRegion(const QVariant &profile, const QString &regionId)
{
    return readAfterConfirmation(providerContainerOf(this), this, profile.value<CaptureProfile>(), regionId);
}
