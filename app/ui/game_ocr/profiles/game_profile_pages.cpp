#include "app/ui/game_ocr/profiles/game_profile_pages.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/game/game_failure_code.h"
#include "app/native/game_ocr/profiles/game_profile_controller.h"
#include "app/native/game_ocr/profiles/history_questions.h"
#include "app/ui/game_ocr/ask_for_game_ai.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

constinit const NotifierProvider<GameProfilePages, QString> gameProfilePagesProvider{Life::Watched};

GameProfileLines GameProfilePages::build()
{
    ref.watch(currentUserIdProvider);
    return {};
}

Task<> GameProfilePages::loadPage()
{
    GameProfileLines before = state();
    if (before.loading)
        co_return;
    before.loading = true;
    before.error.clear();
    setState(before);
    GameProfileLines next = before;
    next.loading = false;
    try {
        const QString last = before.items.isEmpty() ? QString() : before.items.last().id;
        const QVariant page =
            co_await ref.notifier(gameProfileProvider).historyPage(last, before.regionFilter, before.runFilter).task();
        const auto lines = page.value<QList<OcrObservation>>();
        next.items += lines;
        next.hasMore = lines.size() == lengthOfHistoryPage;
    } catch (...) {
        next.error = gameFailureCode(std::current_exception(), u"captureFailed"_s);
    }
    if (ref.mounted())
        setState(next);
}

Reply GameProfilePages::showRun(const QString &runId)
{
    if (!state().loading)
        setState({.runFilter = runId, .regionFilter = state().regionFilter});
    return loadPage();
}

Reply GameProfilePages::showRegion(const QString &regionId)
{
    if (!state().loading)
        setState({.runFilter = state().runFilter, .regionFilter = regionId});
    return loadPage();
}

bool GameProfilePages::isActive() const
{
    const GameProfileState profiles = ref.read(gameProfileProvider);
    return profiles.active && profiles.active->id == m_profileId;
}

Task<> GameProfilePages::clearHistory()
{
    const bool agreed = co_await ref.read(overlaysProvider)
                            ->showTamiroConfirm({.title = textOf("gameOcr.profileClearHistory"),
                                                 .message = textOf("gameOcr.profileClearConfirm"),
                                                 .confirmLabel = textOf("gameOcr.profileClearHistory"),
                                                 .confirmKey = u"game-profile-history-confirm-clear"_s,
                                                 .destructive = true,
                                                 .icon = u"trash"_s});
    if (!agreed || !ref.mounted() || state().loading || !isActive() ||
        ref.read(gameProfileProvider).phase != GameProfilePhase::idle)
        co_return;
    GameProfileLines clearing = state();
    clearing.loading = true;
    clearing.error.clear();
    setState(clearing);
    const auto cleared = ref.notifier(gameProfileProvider).clearHistory().task();
    co_await ended(cleared);
    if (!ref.mounted())
        co_return;
    const QString failure = gameFailureCode(cleared.failure(), {});
    clearing.loading = false;
    clearing.error = failure;
    setState(failure.isEmpty() ? GameProfileLines() : clearing);
    if (failure.isEmpty())
        co_await loadPage();
}

Task<> GameProfilePages::sendToAi(OcrObservation observation)
{
    const QString provider = ref.read(gameProfileProvider).aiProvider;
    if (provider.isEmpty() || !co_await askToSendCapture(ref.read(overlaysProvider), aiProviderFromName(provider)))
        co_return;
    if (ref.mounted() && isActive() && ref.read(gameProfileProvider).aiProvider == provider)
        co_await ref.notifier(gameProfileProvider).readWithAi(QVariant::fromValue(observation)).task();
}
