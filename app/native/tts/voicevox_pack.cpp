#include "app/native/tts/voicevox_pack.h"

#include "app/data/local/stores.h"
#include "app/native/tts/voicevox_assets.h"

constinit const Provider<std::shared_ptr<VoicePackAssets>> voicevoxAssetsProvider{
    [](Ref ref) -> std::shared_ptr<VoicePackAssets> {
        return std::make_shared<VoicevoxAssets>(ref.watch(localDataFolderProvider), voicevoxSources(),
                                                ref.watch(assetDownloadsProvider));
    }};

constinit const NotifierProvider<VoicevoxPackNotifier> voicevoxPackProvider{};

std::shared_ptr<VoicePackAssets> VoicevoxPackNotifier::assets() { return ref.read(voicevoxAssetsProvider); }

Task<> VoicevoxPackNotifier::chooseVoice() { return Task<>::ready(); }

Task<> VoicevoxPackNotifier::forgetVoice() { return Task<>::ready(); }

Task<> VoicevoxPackNotifier::releaseFiles() { return Task<>::ready(); }

constinit const Provider<bool> voicevoxNativeSupportedProvider{[](Ref) { return false; }};

constinit const Provider<std::shared_ptr<VoicevoxEngine>> voicevoxEngineProvider{
    [](Ref) -> std::shared_ptr<VoicevoxEngine> { return nullptr; }};
