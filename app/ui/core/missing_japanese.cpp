#include "app/ui/core/missing_japanese.h"

#include "app/native/game_ocr/game_ocr_bridge.h"
#include "app/native/read_aloud_player.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"
#include "platform/desktop/language_settings.h"

MissingJapanese MissingJapanese::of(bool hasLanguageSettings)
{
    if (hasLanguageSettings)
        return {true, "gameOcr.windowsJapaneseMissing", "languageSettings.voiceMissing"};
    return {false, "languageSettings.recognitionNotInstalled", "languageSettings.voiceNotInstalled"};
}

constinit const Provider<bool> hasLanguageSettingsProvider{[](Ref) { return hasLanguageSettings; }};
constinit const NotifierProvider<MissingJapaneseNotifier> missingJapaneseProvider;

Task<> MissingJapaneseNotifier::heardOrTold(Task<> speaking)
{
    const auto overlays = ref.read(overlaysProvider);
    co_await ended(speaking);
    const auto failure = speaking.failure();
    if (!failure || !ref.mounted())
        co_return;
    const bool isWithoutVoice = isForWantOfJapaneseVoice(failure);
    if (isWithoutVoice && !std::exchange(m_hasOfferedVoice, true))
        offer(state().voice).detach();
    else
        overlays->showTamiroNotice(textOf(isWithoutVoice ? state().voice : TextKey("common.readAloudFailed")),
                                   TamiroNoticeVariant::Warning);
}

Task<> MissingJapaneseNotifier::offer(TextKey text)
{
    const auto overlays = ref.read(overlaysProvider);
    if (!state().canBeAdded)
        overlays->showTamiroNotice(textOf(text), TamiroNoticeVariant::Warning);
    else if (co_await overlays->showTamiroConfirm({.title = textOf("languageSettings.title"),
                                                   .message = textOf(text),
                                                   .confirmLabel = textOf("languageSettings.open"),
                                                   .icon = u"language-hiragana"_s}))
        co_await showSettings();
}

Task<> MissingJapaneseNotifier::showSettings()
{
    const auto overlays = ref.read(overlaysProvider);
    try {
        co_await ref.read(gameOcrBridgeProvider)->openOcrSettings();
    } catch (const ChannelFailure &) {
        overlays->showTamiroNotice(textOf("languageSettings.openFailed"), TamiroNoticeVariant::Warning);
    }
}
