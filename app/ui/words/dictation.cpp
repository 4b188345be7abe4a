#include "app/ui/words/dictation.h"

#include "app/native/listening/listen_audio.h"
#include "app/native/read_aloud_player.h"
#include "app/native/speech_to_text.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"
#include "platform/async/ended.h"

ActionState DictationViewModel::build()
{
    ref.onDispose([service = ref.read(sttServiceProvider)] { service->stop(); });
    return ActionNotifier::build();
}

bool DictationViewModel::isSupported() const { return ref.read(speechRecognizerProvider) != nullptr; }

void DictationViewModel::stop()
{
    m_isWanted = false;
    ref.read(sttServiceProvider)->stop();
}

Task<QString> DictationViewModel::transcribe()
{
    m_isWanted = true;
    // The microphone would hear the program itself.
    ref.read(listenAudioSessionProvider)->giveWay();
    co_await ended(ref.read(readAloudPlayerProvider)->stop());
    if (!ref.mounted() || !m_isWanted)
        co_return QString();
    const SttResult result = co_await ref.read(sttServiceProvider)->transcribeOnce();
    if (const auto *heard = std::get_if<SttText>(&result))
        co_return heard->text;
    const auto *unavailable = std::get_if<SttUnavailable>(&result);
    if (ref.mounted() && !(unavailable && unavailable->isStopped)) {
        const bool isDenied = std::holds_alternative<SttPermissionDenied>(result);
        ref.read(overlaysProvider)
            ->showTamiroNotice(isDenied ? textOf("stt.permissionDenied") : textOf("stt.unavailable"),
                               TamiroNoticeVariant::Warning);
    }
    co_return QString();
}

constinit const NotifierProvider<DictationViewModel> dictationViewModelProvider{Life::Watched};
