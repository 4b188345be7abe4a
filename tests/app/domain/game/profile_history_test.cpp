#include "tests/support/game_profiles.h"

#include <QTest>

class ProfileHistoryTest : public QObject
{
    Q_OBJECT

    GameProfileHistory m_history;

    static GameProfileAiAttempt attempt(const QString &status, const QString &text = {})
    {
        return {.observationId = u"r1-1-dialogue"_s,
                .provider = u"claude"_s,
                .model = u"m"_s,
                .status = status,
                .automatic = true,
                .text = text};
    }

private Q_SLOTS:
    void init() { m_history = {}; }

    void anAnswerTakesThePlaceOfWhatWaitedForIt()
    {
        OcrObservation waiting = observed(u"r1"_s, 1, {});
        waiting.imageId = u"picture"_s;
        m_history.apply(waiting.toRecord("aiAnchor"));
        QCOMPARE(m_history.observations.size(), 0);
        QCOMPARE(*m_history.find(waiting.id), waiting);
        QCOMPARE(m_history.imageIds, QSet{u"picture"_s});

        OcrObservation answered = waiting;
        answered.source = u"ai"_s;
        answered.text = u"こ ん に ち は"_s;
        m_history.apply(answered.toRecord());
        OcrObservation again = answered;
        again.text = u"さようなら"_s;
        m_history.apply(again.toRecord());
        QCOMPARE(m_history.observations, QList{answered});
        QCOMPARE(*m_history.find(waiting.id), answered);
        QVERIFY(m_history.hasShown(u"dialogue"_s, u"こんにちは"_s));
        QVERIFY(!m_history.hasShown(u"name"_s, u"こんにちは"_s));
        QVERIFY(!m_history.hasShown(u"dialogue"_s, u"さようなら"_s));
        QVERIFY(m_history.frameTexts.isEmpty()); // that is for the machine's own readings
    }

    void onlyReadingsOfThisRecognizerAreUsedAgain()
    {
        const OcrObservation seen = observed(u"r1"_s, 1, u"はい"_s);
        m_history.apply(localReading(seen));
        Json frame{{"type", "frame"},
                   {"regionId", "name"},
                   {"frameKey", "f"},
                   {"text", "アリス"},
                   {"recognizerRevision", GameProfileHistory::recognizerRevision}};
        m_history.apply(frame);
        frame["frameKey"] = "g";
        frame["recognizerRevision"] = "ja-local-pixels-v1"; // it read some lines as columns
        m_history.apply(frame);
        QCOMPARE(m_history.frameTexts,
                 (QHash<GameProfileHistory::FrameOfRegion, QString>{{{seen.frameKey, u"dialogue"_s}, u"はい"_s},
                                                                    {{u"f"_s, u"name"_s}, u"アリス"_s}}));
    }

    void successesAreReplacedBySuccessesOnly()
    {
        const OcrObservation seen = observed(u"r1"_s, 1, {});
        const GameProfileHistory::FrameForModel key{{seen.frameKey, seen.regionId}, u"m"_s, u"claude"_s};
        m_history.apply(seen.toRecord("aiAnchor"));
        for (const QString &status : {u"requested"_s, u"skipped"_s, u"requested"_s, u"ok"_s})
            m_history.apply(attempt(status, u"はい"_s).toRecord());
        m_history.apply(attempt(u"timeout"_s).toRecord());
        QCOMPARE(m_history.attempts.value(seen.id), attempt(u"timeout"_s));
        QCOMPARE(m_history.frameAttempts.value(key), attempt(u"ok"_s, u"はい"_s));
        Json reused = attempt(u"ok"_s, u"いいえ"_s).toRecord();
        reused["reused"] = true;
        m_history.apply(reused);
        QCOMPARE(m_history.frameAttempts.value(key).text, u"いいえ"_s);
        GameProfileAiAttempt byHand = attempt(u"ok"_s);
        byHand.automatic = false;
        m_history.apply(byHand.toRecord());
        QCOMPARE(m_history.autoRequested, 2);
        QCOMPARE(m_history.autoSkipped, 1);
        QCOMPARE(m_history.autoSucceeded, 1);
    }

    void whatItRefusesChangesNothing_data()
    {
        QTest::addColumn<Json>("record");
        QTest::newRow("end of an unknown run") << runEnded(u"r2"_s, 1);
        QTest::newRow("end without a time") << Json{{"type", "runEnded"}, {"runId", "r1"}, {"at", "yesterday"}};
        QTest::newRow("reading of something unknown") << attempt(u"ok"_s).toRecord();
        Json record = observed(u"r1"_s, 1, u"はい"_s).toRecord();
        record["isNew"] = "yes";
        QTest::newRow("observation with a wrong value") << record;
        record.erase("isNew");
        QTest::newRow("observation that lacks something") << record;
        QTest::newRow("no type") << Json{{"runId", "r1"}};
        QTest::newRow("unknown type") << Json{{"type", "other"}};
    }
    void whatItRefusesChangesNothing()
    {
        QFETCH(Json, record);
        m_history.apply(runStarted(u"r1"_s));
        QVERIFY_THROWS_EXCEPTION(JsonError, m_history.check({record}));
        QVERIFY_THROWS_EXCEPTION(JsonError, m_history.apply(record));
        QCOMPARE(m_history.runs.size(), 1);
        QVERIFY(m_history.observationsById.isEmpty() && m_history.attempts.isEmpty() && m_history.imageIds.isEmpty());
    }

    void recordsMayReferToThoseBeforeThem()
    {
        const OcrObservation seen = observed(u"r1"_s, 1, u"はい"_s);
        m_history.check({runStarted(u"r1"_s), seen.toRecord(), attempt(u"ok"_s).toRecord(), runEnded(u"r1"_s, 2)});
        QVERIFY(m_history.runs.isEmpty());
        m_history.apply(runStarted(u"r1"_s));
        m_history.apply(seen.toRecord());
        m_history.check({attempt(u"ok"_s).toRecord(), runEnded(u"r1"_s, 2)});
    }
};

QTEST_APPLESS_MAIN(ProfileHistoryTest)
#include "profile_history_test.moc"
