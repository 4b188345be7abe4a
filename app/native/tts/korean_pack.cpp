#include "app/native/tts/korean_pack.h"

#include "app/data/local/stores.h"
#include "app/data/local/voice_controller.h"
#include "app/native/tts/supertonic_assets.h"
#include "app/native/tts/voicevox_pack.h"

constinit const Provider<std::shared_ptr<VoicePackAssets>> supertonicAssetsProvider{
    [](Ref ref) -> std::shared_ptr<VoicePackAssets> {
        const auto assets = std::make_shared<SupertonicAssets>(ref.watch(localDataFolderProvider), koreanVoiceFiles(),
                                                               ref.watch(assetDownloadsProvider));
        ref.onDispose([assets] { assets->stop(); });
        return assets;
    }};

constinit const NotifierProvider<KoreanPackNotifier> koreanPackProvider{};

std::shared_ptr<VoicePackAssets> KoreanPackNotifier::assets() { return ref.read(supertonicAssetsProvider); }

Task<> KoreanPackNotifier::chooseVoice()
{
    return ref.notifier(koreanVoiceProvider).setVoice(ref.read(koreanVoiceProvider).value_or(u"F1"_s));
}

Task<> KoreanPackNotifier::forgetVoice() { return ref.notifier(koreanVoiceProvider).setVoice({}); }

std::shared_ptr<VoiceEngine> KoreanPackNotifier::engine() { return ref.read(supertonicEngineProvider); }

constinit const Provider<std::shared_ptr<SupertonicEngine>> supertonicEngineProvider{
    [](Ref ref) -> std::shared_ptr<SupertonicEngine> {
        const QString dir = ref.watch(koreanPackProvider, &VoicePackState::readyDir);
        if (dir.isEmpty() || !ref.watch(voicePacksSupportedProvider))
            return nullptr;
        const auto engine = std::make_shared<SupertonicEngine>(dir);
        ref.onDispose([engine] { engine->dispose(); });
        return engine;
    }};
