#include "app/native/tts/active_downloads.h"

#include "app/native/tts/korean_pack.h"
#include "app/native/tts/voicevox_pack.h"

constinit const Provider<int> activeDownloadsProvider{[](Ref ref) {
    const auto isDownloading = [](const VoicePackState &pack) { return pack.status == VoicePackState::downloading; };
    return int(ref.watch(voicevoxPackProvider, isDownloading)) + int(ref.watch(koreanPackProvider, isDownloading));
}};
