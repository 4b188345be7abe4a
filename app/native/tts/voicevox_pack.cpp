#include "app/native/tts/voicevox_pack.h"

#include "app/data/local/stores.h"
#include "app/data/local/voice_controller.h"
#include "app/native/tts/voicevox_assets.h"

constinit const Provider<std::shared_ptr<VoicePackAssets>> voicevoxAssetsProvider{
    [](Ref ref) -> std::shared_ptr<VoicePackAssets> {
        const auto assets = std::make_shared<VoicevoxAssets>(ref.watch(localDataFolderProvider), voicevoxSources(),
                                                             ref.watch(assetDownloadsProvider));
        ref.onDispose([assets] { assets->stop(); });
        return assets;
    }};

constinit const NotifierProvider<VoicevoxPackNotifier> voicevoxPackProvider{};

std::shared_ptr<VoicePackAssets> VoicevoxPackNotifier::assets() { return ref.read(voicevoxAssetsProvider); }

Task<> VoicevoxPackNotifier::chooseVoice() { return ref.notifier(voiceSelectionProvider).setAll(3); }

Task<> VoicevoxPackNotifier::forgetVoice() { return ref.notifier(voiceSelectionProvider).setAll({}); }

Task<> VoicevoxPackNotifier::releaseFiles() { return Task<>::ready(); }

constinit const Provider<bool> voicevoxNativeSupportedProvider{[](Ref) { return false; }};

constinit const Provider<std::shared_ptr<VoicevoxEngine>> voicevoxEngineProvider{
    [](Ref) -> std::shared_ptr<VoicevoxEngine> { return nullptr; }};
