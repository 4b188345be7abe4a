#include "app/ui/game_ocr/profiles/game_profile_editor.h"

#include "app/data/auth/auth_controller.h"
#include "app/data/game/game_failure_code.h"
#include "app/domain/new_id.h"
#include "app/native/game_ocr/profiles/game_profile_controller.h"
#include "app/ui/game_ocr/ask_for_game_ai.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

#include <algorithm>

constinit const NotifierProvider<GameProfileEditor, QString> gameProfileEditorProvider{Life::Watched};

template <typename F>
void GameProfileEditor::change(F change)
{
    GameProfileDraft next = state();
    change(next);
    setState(std::move(next));
}

template <typename F>
void GameProfileEditor::changeRegion(const QString &regionId, F changeIt)
{
    change([&](GameProfileDraft &draft) {
        const auto region = std::ranges::find(draft.regions, regionId, &CaptureRegion::id);
        if (region == draft.regions.end())
            return;
        changeIt(*region);
        draft.changed = true;
    });
}

GameProfileDraft GameProfileEditor::build()
{
    ref.watch(currentUserIdProvider);
    const QList<CaptureProfile> profiles = ref.read(gameProfileProvider).profiles;
    const auto stored = std::ranges::find(profiles, m_profileId, &CaptureProfile::id);
    if (stored == profiles.end())
        return {};
    return {.isNew = false,
            .storedName = stored->name,
            .regions = stored->regions,
            .target = stored->target,
            .keepsTarget = true};
}

Task<> GameProfileEditor::loadTargets()
{
    change([](GameProfileDraft &draft) {
        draft.loading = true;
        draft.error.clear();
    });
    const Task<> found = findTargets();
    co_await ended(found);
    endLoading(found.failure());
}

Task<> GameProfileEditor::findTargets()
{
    const QVariant listed = co_await ref.notifier(gameProfileProvider).listTargets().task();
    if (!ref.mounted())
        co_return;
    const auto targets = listed.value<QList<GameProfileTarget>>();
    const auto wanted = state().target;
    change([&](GameProfileDraft &draft) {
        draft.targets = targets;
        draft.preview = {};
        if (!draft.keepsTarget)
            draft.target.reset();
    });
    if (!wanted)
        co_return;
    const GameProfileTarget target = findTarget(targets, *wanted);
    change([&](GameProfileDraft &draft) { draft.target = target; });
    co_await capturePreview(target);
}

void GameProfileEditor::endLoading(const std::exception_ptr &failure)
{
    if (!ref.mounted())
        return;
    change([&](GameProfileDraft &draft) {
        draft.loading = false;
        draft.error = failure ? gameFailureCode(failure, u"captureFailed"_s) : QString();
    });
}

Task<> GameProfileEditor::capturePreview(GameProfileTarget target)
{
    const QVariant captured = co_await ref.notifier(gameProfileProvider).preview(QVariant::fromValue(target)).task();
    const auto picture = captured.value<QImage>();
    if (picture.isNull())
        throw GameProfileFailure(u"imageMissing"_s);
    if (ref.mounted())
        change([&](GameProfileDraft &draft) { draft.preview = picture; });
}

Task<> GameProfileEditor::takeTarget(int index)
{
    if (index < 0 || index >= state().targets.size() || state().loading || state().saving)
        co_return;
    const GameProfileTarget target = state().targets[index];
    change([&](GameProfileDraft &draft) {
        draft.changed = draft.changed || draft.target != target;
        draft.target = target;
        draft.keepsTarget = false;
        draft.preview = {};
        draft.redrawId.clear();
        draft.error.clear();
        draft.loading = true;
    });
    const Task<> captured = capturePreview(target);
    co_await ended(captured);
    endLoading(captured.failure());
}

void GameProfileEditor::draw(const QRectF &rectangle)
{
    static constexpr double smallest = 0.005;
    const QRectF drawn = rectangle.normalized() & QRectF(0, 0, 1, 1);
    if (state().saving || drawn.width() < smallest || drawn.height() < smallest)
        return;
    change([&](GameProfileDraft &draft) {
        auto region = std::ranges::find(draft.regions, std::exchange(draft.redrawId, {}), &CaptureRegion::id);
        if (region == draft.regions.end()) {
            draft.regions.append(
                {.id = newId(),
                 .label = textOf("gameOcr.profileDefaultRegion", {{"number", draft.regions.size() + 1}})});
            region = std::prev(draft.regions.end());
        }
        region->left = drawn.left();
        region->top = drawn.top();
        region->right = std::min(1.0, drawn.right());
        region->bottom = std::min(1.0, drawn.bottom());
        draft.changed = true;
    });
}

void GameProfileEditor::drawAgain(const QString &regionId)
{
    change([&](GameProfileDraft &draft) { draft.redrawId = regionId; });
}

void GameProfileEditor::rename(const QString &regionId, const QString &label)
{
    changeRegion(regionId, [&](CaptureRegion &region) { region.label = label; });
}

void GameProfileEditor::move(int from, int to)
{
    if (std::min(from, to) < 0 || std::max(from, to) >= state().regions.size())
        return;
    change([&](GameProfileDraft &draft) {
        draft.regions.move(from, to);
        draft.changed = true;
    });
}

void GameProfileEditor::removeRegion(const QString &regionId)
{
    change([&](GameProfileDraft &draft) {
        draft.regions.removeIf([&](const CaptureRegion &region) { return region.id == regionId; });
        draft.changed = true;
    });
}

Task<> GameProfileEditor::changeMode(QString regionId, QString modeName)
{
    change([](GameProfileDraft &draft) { draft.error.clear(); });
    const auto mode = fromName<GameRegionAiMode>(modeName).value_or(GameRegionAiMode::localOnly);
    QString provider;
    if (mode != GameRegionAiMode::localOnly) {
        const GameProfileState before = ref.read(gameProfileProvider);
        provider = before.aiProvider;
        const QList<CaptureRegion> regions = state().regions;
        const auto region = std::ranges::find(regions, regionId, &CaptureRegion::id);
        if (region == regions.end())
            co_return;
        if (!before.aiAvailable || provider.isEmpty()) {
            change([](GameProfileDraft &draft) { draft.error = u"aiUnavailable"_s; });
            co_return;
        }
        const AiProvider chosen = aiProviderFromName(provider);
        const bool agreed = co_await askForGameAi(
            ref.read(overlaysProvider), textOf("gameOcr.profileAiEnable"),
            textOf("gameOcr.profileAiEnableMessage", {{"region", region->label},
                                                      {"provider", infoOf(fixedModel(chosen)).label},
                                                      {"vendor", infoOf(chosen).company}}),
            u"game-profile-ai-mode-confirm"_s);
        if (!agreed || !ref.mounted() || ref.read(gameProfileProvider).aiProvider != provider)
            co_return;
    }
    changeRegion(regionId, [&](CaptureRegion &region) {
        region.aiMode = mode;
        region.aiProvider = provider;
    });
}

Task<bool> GameProfileEditor::store(QString name)
{
    if (state().saving || state().loading || !state().target)
        co_return false;
    const QList<CaptureRegion> regions = state().regions;
    const bool named = !name.trimmed().isEmpty() && std::ranges::none_of(regions, [](const auto &region) {
        return region.label.trimmed().isEmpty();
    });
    if (!named || regions.isEmpty()) {
        change([](GameProfileDraft &draft) { draft.error = u"invalidProfile"_s; });
        co_return false;
    }
    change([](GameProfileDraft &draft) {
        draft.saving = true;
        draft.error.clear();
    });
    QVariantList list;
    for (const CaptureRegion &region : regions)
        list.append(QVariant::fromValue(region));
    const auto saved = ref.notifier(gameProfileProvider)
                           .save(m_profileId, name.trimmed(), list, QVariant::fromValue(*state().target))
                           .task();
    co_await ended(saved);
    co_return finish(saved);
}

Task<bool> GameProfileEditor::removeProfile()
{
    if (state().saving || state().loading || state().isNew)
        co_return false;
    const bool agreed =
        co_await ref.read(overlaysProvider)
            ->showTamiroConfirm({.title = textOf("gameOcr.profileDelete"),
                                 .message = textOf("gameOcr.profileDeleteConfirm", {{"name", state().storedName}}),
                                 .confirmLabel = textOf("gameOcr.profileDelete"),
                                 .confirmKey = u"game-profile-settings-confirm-delete"_s,
                                 .destructive = true,
                                 .icon = u"trash"_s});
    if (!agreed || !ref.mounted() || state().saving)
        co_return false;
    change([](GameProfileDraft &draft) {
        draft.saving = true;
        draft.error.clear();
    });
    const auto removed = ref.notifier(gameProfileProvider).remove(m_profileId).task();
    co_await ended(removed);
    co_return finish(removed);
}

bool GameProfileEditor::finish(const Task<QVariant> &done)
{
    if (!ref.mounted())
        return false;
    const QString failure = gameFailureCode(done.failure(), {});
    change([&](GameProfileDraft &draft) {
        draft.saving = false;
        draft.error = failure;
    });
    return failure.isEmpty();
}
