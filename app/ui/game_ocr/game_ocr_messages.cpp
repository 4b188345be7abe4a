#include "app/ui/game_ocr/game_ocr_messages.h"

#include "app/data/game/game_failure_code.h"
#include "app/domain/game/capture_profile.h"
#include "app/ui/core/missing_japanese.h"
#include "platform/desktop/language_settings.h"

#include <algorithm>
#include <optional>
#include <span>

struct CodeText
{
    const char *code;
    TextKey text;
};

static std::optional<TextKey> textOf(std::span<const CodeText> texts, const QString &code)
{
    const auto found =
        std::ranges::find_if(texts, [&](const CodeText &text) { return code == QLatin1String(text.code); });
    return found == texts.end() ? std::nullopt : std::optional(found->text);
}

TextKey GameOcrMessages::gameOcrMessage(const QString &code)
{
    static constexpr CodeText texts[]{
        {"ai:loginRequired", "gameOcr.loginRequired"},
        {"loginRequired", "gameOcr.loginRequired"},
        {"ai:aiConsentRequired", "gameOcr.aiSetupRequired"},
        {"ai:providerConsentRequired", "gameOcr.aiSetupRequired"},
        {"ai:keyRequired", "gameOcr.aiSetupRequired"},
        {"ai:invalidImage", "gameOcr.aiInvalidImage"},
        {"ai:authFailed", "gameOcr.aiAuthFailed"},
        {"ai:modelUnavailable", "gameOcr.aiModelUnavailable"},
        {"ai:billing", "gameOcr.aiBilling"},
        {"ai:rateLimited", "gameOcr.aiRateLimited"},
        {"ai:refused", "gameOcr.aiRefused"},
        {"ai:incomplete", "gameOcr.aiInvalidResult"},
        {"ai:invalidResponse", "gameOcr.aiInvalidResult"},
        {"ai:outputTooLong", "gameOcr.aiInvalidResult"},
        {"ai:ocr_image_stale", "gameOcr.aiImageMissing"},
        {"ai:ocr_image_unavailable", "gameOcr.aiImageMissing"},
        {"ai:empty", "gameOcr.empty"},
        {"ai:cancelled", "gameOcr.cancelled"},
        {"cancelled", "gameOcr.cancelled"},
        {"capture_cancelled", "gameOcr.cancelled"},
        {"import_cancelled", "gameOcr.cancelled"},
        {"ai:network", "gameOcr.aiUnavailable"},
        {"ai:timeout", "gameOcr.aiUnavailable"},
        {"ai:unavailable", "gameOcr.aiUnavailable"},
        {"aiReading", "gameOcr.aiReading"},
        {"ai_reading", "gameOcr.aiReading"},
        {"partial", "gameOcr.partial"},
        {"noWords", "gameOcr.noWords"},
        {"invalidText", "gameOcr.invalidText"},
        {"serverUpdateRequired", "gameOcr.serverUpdateRequired"},
        {"ready", "gameOcr.ready"},
        {"session_cleared", "gameOcr.ready"},
        {"busy", "gameOcr.busy"},
        {"recognized", "gameOcr.recognized"},
        {"empty", "gameOcr.empty"},
        {"permission_required", "gameOcr.permissionHint"},
        {"screen_permission_required", "gameOcr.permissionHint"},
        {"screen_permission_denied", "gameOcr.permissionHint"},
        {"permission_granted", "gameOcr.permissionGranted"},
        {"screen_unavailable", "gameOcr.screenUnavailable"},
        {"region_required", "gameOcr.regionMissing"},
        {"region_display_changed", "gameOcr.regionAway"},
        {"region_covered", "gameOcr.regionCovered"},
        {"ai:region_covered", "gameOcr.regionCovered"},
        {"ocr_package_required", "gameOcr.windowsPackageRequired"},
        {"running", "gameOcr.running"},
        {"stopped", "gameOcr.stopped"},
        {"looking", "gameOcr.looking"},
        {"missing", "gameOcr.missing"},
        {"found", "gameOcr.chooseEntry"},
        {"invalidTerm", "gameOcr.invalidTerm"},
        {"invalidSelection", "gameOcr.invalidTerm"},
        {"invalidResponse", "gameOcr.invalidResponse"},
        {"accountChanged", "gameOcr.accountChanged"},
        {"consent", "gameOcr.consent"},
        {"invalidBook", "gameOcr.invalidBook"},
        {"lookupFailed", "gameOcr.lookupFailed"},
        {"saving", "gameOcr.saving"},
        {"saved", "gameOcr.saved"},
        {"saveFailed", "gameOcr.saveFailed"},
        {"duplicateWord", "gameOcr.otherReading"},
        {"booksFailed", "gameOcr.booksFailed"},
        {"emptyBooks", "gameOcr.emptyBooks"},
        {"selectionHint", "gameOcr.selectionHint"},
        {"selectionHeld", "gameOcr.selectionHeld"},
        {"termSent", "gameOcr.termSent"},
    };
    if (code == u"japanese_unavailable")
        return MissingJapanese::of(hasLanguageSettings).recognition;
    return textOf(texts, code).value_or(TextKey("gameOcr.nativeError"));
}

TextKey GameOcrMessages::gameProfileMessage(const QString &code)
{
    static constexpr CodeText texts[]{
        {"profile_target_missing", "gameOcr.profileTargetMissing"},
        {"targetMissing", "gameOcr.profileTargetMissing"},
        {"targetAmbiguous", "gameOcr.profileTargetAmbiguous"},
        {"profile_capture_unavailable", "gameOcr.profileCaptureUnavailable"},
        {"profileLocked", "gameOcr.profileLocked"},
        {"profileBusy", "gameOcr.running"},
        {"storageError", "gameOcr.profileStorageError"},
        {"imageWriteFailed", "gameOcr.profileStorageError"},
        {"historyCorrupt", "gameOcr.profileHistoryError"},
        {"duplicateName", "gameOcr.profileDuplicate"},
        {"invalidProfile", "gameOcr.profileInvalid"},
        {"imageMissing", "gameOcr.profileHistoryEmptyImage"},
        {"invalidImage", "gameOcr.aiInvalidImage"},
        {"invalid_image", "gameOcr.aiInvalidImage"},
        {"loginRequired", "gameOcr.profileLogin"},
        {"aiUnavailable", "gameOcr.aiSetupRequired"},
        {"otherProvider", "gameOcr.profileOtherProvider"},
    };
    static const QStringList ofAi{
        u"authFailed"_s,  u"billing"_s, u"rateLimited"_s,     u"modelUnavailable"_s, u"providerConsentRequired"_s,
        u"keyRequired"_s, u"refused"_s, u"invalidResponse"_s, u"incomplete"_s,       u"timeout"_s,
        u"network"_s};
    if (const auto text = textOf(texts, code))
        return *text;
    return gameOcrMessage(ofAi.contains(code) ? "ai:" + code : code);
}

bool GameOcrMessages::leadsToAiSettings(const QVariant &message)
{
    return message.value<TextKey>() == TextKey("gameOcr.aiSetupRequired");
}

bool GameOcrMessages::gameOcrHasNativeMessage(const QString &code)
{
    static const QStringList quiet{u"ready"_s, u"recognized"_s, u"empty"_s, u"session_cleared"_s};
    return !quiet.contains(code);
}

TextKey GameOcrMessages::gameProfileModeLabel(const QString &mode)
{
    switch (fromName<GameRegionAiMode>(mode).value_or(GameRegionAiMode::localOnly)) {
    case GameRegionAiMode::localOnly:
        return "gameOcr.profileAiLocal";
    case GameRegionAiMode::assistNew:
        return "gameOcr.profileAiAssist";
    case GameRegionAiMode::aiFirst:
        return "gameOcr.profileAiFirst";
    }
    return {};
}
