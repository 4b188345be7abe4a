#include "app/ui/words/dictation.h"

#include "app/native/speech_to_text.h"
#include "app/ui/core/overlays.h"
#include "l10n/texts.h"

bool DictationViewModel::isSupported() const { return ref.read(speechRecogniserProvider) != nullptr; }

Task<QString> DictationViewModel::transcribe()
{
    const SttResult result = co_await ref.read(sttServiceProvider)->transcribeOnce();
    if (const auto *heard = std::get_if<SttText>(&result))
        co_return heard->text;
    if (ref.mounted()) {
        const bool isDenied = std::holds_alternative<SttPermissionDenied>(result);
        ref.read(overlaysProvider)
            ->showTamiroNotice(isDenied ? textOf("stt.permissionDenied") : textOf("stt.unavailable"),
                               TamiroNoticeVariant::Warning);
    }
    co_return QString();
}

constinit const NotifierProvider<DictationViewModel> dictationViewModelProvider{Life::Watched};
