#include "app/data/local/stores.h"
#include "app/native/read_aloud_player.h"
#include "app/native/tts/korean_pack.h"
#include "app/native/tts/supertonic_engine.h"
#include "app/native/tts/voicevox_engine.h"
#include "app/native/tts/voicevox_pack.h"
#include "platform/async/wait_for.h"
#include "tests/support/sound_recording.h"

#include <QTest>

using namespace Qt::StringLiterals;

// Each style has a pitch of its own: 3 sounds at 4000 hertz, 2 at 5000.
class Characters : public VoicevoxEngine
{
public:
    Characters() : VoicevoxEngine({}, {}) {}
    Task<QByteArray> synthesize(QString text, int styleId) override
    {
        return Task<QByteArray>::ready(SoundRecording::tone(styleId == 3 ? 4000 : 5000, 100 * int(text.size())));
    }
};

class Korean : public SupertonicEngine
{
public:
    Korean() : SupertonicEngine(QString()) {}
    bool works = true;
    Task<QByteArray> synthesize(QString text, QString voice) override
    {
        if (!works)
            throw std::runtime_error("out of memory");
        co_return SoundRecording::tone(voice == u"F1" ? 6000 : 7000, 100 * int(text.size()));
    }
};

// What the learner hears, told from a recording alone.
class SpokenTest : public QObject
{
    Q_OBJECT
    SoundRecording m_recording;
    QTemporaryDir m_folder;
    const std::shared_ptr<Korean> m_korean = std::make_shared<Korean>();
    const std::shared_ptr<PreferenceStore> m_store = std::make_shared<PreferenceStore>();
    ProviderContainer m_container{{
        overrideWith(preferenceStoreProvider, [this](Ref) { return m_store; }),
        overrideWith(localDataFolderProvider, [this](Ref) { return m_folder.path(); }),
        overrideWith(voicevoxEngineProvider,
                     [](Ref) -> std::shared_ptr<VoicevoxEngine> { return std::make_shared<Characters>(); }),
        overrideWith(supertonicEngineProvider, [this](Ref) -> std::shared_ptr<SupertonicEngine> { return m_korean; }),
    }};
    std::shared_ptr<ReadAloudPlayer> m_player;

private Q_SLOTS:
    void initTestCase()
    {
        waitFor(m_store->write(u"settings_voice_word"_s, qint64(3)));
        waitFor(m_store->write(u"settings_voice_example"_s, qint64(2)));
        waitFor(m_store->write(u"settings_korean_voice"_s, u"F1"_s));
        m_player = m_container.read(readAloudPlayerProvider);
    }

    void aCardIsHeardInItsVoices()
    {
        waitFor(m_player->speakUntilDone(u"たべもの"_s, u"ja-JP"_s, VoiceSurface::word));
        waitFor(m_player->speakUntilDone(u"たべものをください"_s, u"JA"_s, VoiceSurface::example));
        waitFor(m_player->speakUntilDone(u"음식입니다"_s, u"ko-KR"_s, VoiceSurface::word));
        waitFor(m_player->speakUntilDone(u"food"_s, u"en-US"_s, VoiceSurface::word));
        m_korean->works = false;
        QTest::ignoreMessage(QtWarningMsg, "korean voice failed, falling back to OS TTS: out of memory");
        waitFor(m_player->speakUntilDone(u"음식"_s, u"ko-KR"_s, VoiceSurface::word));
        m_korean->works = true;
        waitFor(m_player->speakUntilDone(u"たべもの"_s, u"ja-JP"_s, VoiceSurface::word));
        QTRY_COMPARE(m_recording.heard(),
                     (QStringList{u"4000"_s, u"5000"_s, u"6000"_s, u"speech"_s, u"speech"_s, u"4000"_s}));
    }
};

QTEST_GUILESS_MAIN(SpokenTest)
#include "spoken_test.moc"
