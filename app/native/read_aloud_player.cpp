#include "app/native/read_aloud_player.h"
#include "platform/desktop/system_speech.h"

namespace {

class SystemReadAloudPlayer : public ReadAloudPlayer
{
public:
    Task<> speak(QString text, QString language, VoiceSurface) override
    {
        return text.isEmpty() ? Task<>::ready() : m_speech.speak(text, language);
    }

private:
    SystemSpeech m_speech;
};

} // namespace

constinit const Provider<std::shared_ptr<ReadAloudPlayer>> readAloudPlayerProvider{
    [](Ref) -> std::shared_ptr<ReadAloudPlayer> { return std::make_shared<SystemReadAloudPlayer>(); }};
