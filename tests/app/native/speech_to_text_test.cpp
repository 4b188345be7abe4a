#include "app/native/speech_to_text.h"
#include "tests/support/scripted_recognizer.h"
#include "tests/support/test_clock.h"

#include <QTest>

class SpeechToTextTest : public QObject
{
    Q_OBJECT
    const std::shared_ptr<ScriptedRecognizer> m_recognizer = std::make_shared<ScriptedRecognizer>();
    TestClock m_clock;
    const std::shared_ptr<SttService> m_service = std::make_shared<SttService>(m_recognizer, m_clock.wait());

private Q_SLOTS:
    void init() { m_recognizer->stops = 0; }

    void onlyTheFinalWordsCount()
    {
        const auto result = m_service->transcribeOnce();
        m_recognizer->say(u"い"_s, SpeechRecognizer::Partial);
        QVERIFY(!result.isDone());
        m_recognizer->say(u" 犬 "_s, SpeechRecognizer::Final);
        QVERIFY(result.result() == SttResult(SttText{u"犬"_s}));
        m_clock.pass(8000);
        QCOMPARE(m_recognizer->stops, 0);

        const auto blank = m_service->transcribeOnce();
        m_recognizer->say(u"  "_s, SpeechRecognizer::Final);
        QVERIFY(blank.result() == SttResult(SttUnavailable()));
    }

    void silenceEndsAfterEightSeconds()
    {
        const auto result = m_service->transcribeOnce();
        m_clock.pass(7999);
        QVERIFY(!result.isDone());
        m_clock.pass(1);
        QVERIFY(result.result() == SttResult(SttUnavailable()));
        QCOMPARE(m_recognizer->stops, 1);
        m_recognizer->say(u"犬"_s, SpeechRecognizer::Final); // too late
        QVERIFY(result.result() == SttResult(SttUnavailable()));
    }

    void whatIsAbandonedLeavesTheNextAlone()
    {
        const auto abandoned = m_service->transcribeOnce();
        m_clock.pass(5000);
        m_service->stop();
        QCOMPARE(m_recognizer->stops, 1);
        QVERIFY(abandoned.result() == SttResult(SttUnavailable{.isStopped = true}));
        const auto next = m_service->transcribeOnce();
        m_clock.pass(7999);
        QVERIFY(!next.isDone());
        QCOMPARE(m_recognizer->stops, 1);
        m_recognizer->say(u"犬"_s, SpeechRecognizer::Final);
        m_service->stop();
        QCOMPARE(m_recognizer->stops, 1);
    }

    void whatKeepsItFromListening()
    {
        m_recognizer->works = false;
        QVERIFY(m_service->transcribeOnce().result() == SttResult(SttUnavailable()));
        m_recognizer->isPermitted = false;
        QVERIFY(m_service->transcribeOnce().result() == SttResult(SttPermissionDenied()));
        m_recognizer->works = m_recognizer->breaks = true;
        QVERIFY(m_service->transcribeOnce().result() == SttResult(SttUnavailable()));
    }
};

QTEST_GUILESS_MAIN(SpeechToTextTest)
#include "speech_to_text_test.moc"
