#include "app/native/tts/voicevox_engine.h"

#include "app/native/tts/voicevox_synthesizer.h"

namespace {

class VoicevoxVoice : public Voice
{
public:
    explicit VoicevoxVoice(const VoicevoxFiles &files) : m_synthesizer(files) {}
    QByteArray speak(const QString &text, const QString &style) override
    {
        return m_synthesizer.tts(text, style.toInt());
    }

private:
    const VoicevoxSynthesizerHandle m_synthesizer;
};

} // namespace

VoicevoxEngine::VoicevoxEngine(const QString &dictionaryFolder, const QString &modelPath)
    : VoiceEngine(u"voicevox"_s, [files = VoicevoxFiles{programLibraryPath(u"voicevox_core"_s),
                                                        programLibraryPath(u"voicevox_onnxruntime"_s), dictionaryFolder,
                                                        modelPath}] { return std::make_unique<VoicevoxVoice>(files); })
{}

Task<QByteArray> VoicevoxEngine::synthesize(QString text, int styleId)
{
    return spoken(std::move(text), QString::number(styleId));
}

std::exception_ptr VoicevoxEngine::requestFailure(const std::string &text) const
{
    return std::make_exception_ptr(VoicevoxException(-1, text));
}
