#include "app/native/game_ocr/game_profile_bridge.h"
#include "platform/async/wait_for.h"

#include <QTest>

// Answers every call with the same.
class OneAnswer : public Channels
{
public:
    explicit OneAnswer(QVariant answer) : m_answer(std::move(answer)) {}
    Task<QVariant> call(const QString &, const QString &, const QVariantMap &) override
    {
        return Task<QVariant>::ready(m_answer);
    }
    std::shared_ptr<void> listen(const QString &, Listener) override { return {}; }

private:
    const QVariant m_answer;
};

static GameProfileBridge bridgeTo(const QVariant &answer)
{
    return GameProfileBridge(std::make_shared<OneAnswer>(answer));
}

class GameProfileBridgeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void takesNoIncompleteReadingForOne_data()
    {
        QTest::addColumn<QVariant>("answer");
        QTest::addColumn<QStringList>("reading"); // code, status, text
        QTest::newRow("none") << QVariant() << QStringList{u"captureFailed"_s, u"error"_s, QString()};
        QTest::newRow("a text alone") << QVariant(QVariantMap{{u"text"_s, u"朝"_s}})
                                      << QStringList{u"captureFailed"_s, u"error"_s, u"朝"_s};
        QTest::newRow("a whole one") << QVariant(QVariantMap{
                                            {u"code"_s, u"recognized"_s}, {u"status"_s, u"ok"_s}, {u"text"_s, u"朝"_s}})
                                     << QStringList{u"recognized"_s, u"ok"_s, u"朝"_s};
    }
    void takesNoIncompleteReadingForOne()
    {
        QFETCH(const QVariant, answer);
        const RegionReading reading = waitFor(bridgeTo(answer).recognize({.recognitionBytes = "png"}));
        QTEST((QStringList{reading.code, reading.status, reading.text}), "reading");
        QCOMPARE(waitFor(bridgeTo(answer).recognize({})).code, u"invalidImage"_s);
    }

    void refusesNamelessCaptures()
    {
        const auto capture = [](const QVariantMap &region) {
            return waitFor(bridgeTo(QVariantList{region}).capture(u"w:7"_s, {}, {}));
        };
        QCOMPARE(capture({{u"id"_s, u"a"_s}, {u"frameKey"_s, u"1"_s}}).size(), 1);
        QVERIFY_THROWS_EXCEPTION(std::runtime_error, capture({{u"id"_s, u"a"_s}}));
    }
};

QTEST_GUILESS_MAIN(GameProfileBridgeTest)
#include "game_profile_bridge_test.moc"
