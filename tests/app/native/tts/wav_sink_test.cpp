#include "app/native/tts/wav_sink.h"
#include "platform/sound/sound_player.h"

#include <QTest>

struct ContextRecorder : SoundPlayer
{
    explicit ContextRecorder(std::vector<SoundContext> &told) : told(told) {}
    std::vector<SoundContext> &told;
    void setContext(SoundContext context) override { told.push_back(context); }
    Task<> play(QByteArray, Completer<>) override { return Task<>::ready(); }
    Task<> stop() override { return Task<>::ready(); }
};

class WavSinkTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void theContextIsToldWhenItChanges()
    {
        std::vector<SoundContext> told;
        const auto sink = newWavSink(std::make_unique<ContextRecorder>(told));
        const auto plays = [&](bool followSilentSwitch) { sink->play({}, followSilentSwitch, {}).detach(); };
        plays(true);
        plays(true);
        sink->setListenSession(true);
        QCOMPARE(told.size(), 1u); // from the next sound on
        plays(true);
        plays(false);
        sink->setListenSession(false);
        plays(true);
        const SoundContext reading{.followsSilentSwitch = true};
        QVERIFY((told == std::vector{reading, SoundContext{.takesFocus = true}, reading}));
    }
};

QTEST_GUILESS_MAIN(WavSinkTest)
#include "wav_sink_test.moc"
