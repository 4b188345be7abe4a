#include "app/ui/game_ocr/vocabulary/live_ai_reading.h"
#include "platform/async/wait_for.h"
#include "platform/channels/channels.h"

#include <QTest>

using namespace Qt::StringLiterals;

class LiveAiReadingTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    // Each letter is what the screen shows at one look: "!" is busy, "-" is held.
    void reads_data()
    {
        QTest::addColumn<QString>("screen");
        QTest::addColumn<QString>("read");
        QTest::newRow("still") << u"aaaa"_s << u"a"_s;
        QTest::newRow("changing") << u"abcdab"_s << QString();
        QTest::newRow("next") << u"aabcca"_s << u"ac"_s;
        QTest::newRow("back again") << u"aabbaa"_s << u"aba"_s;
        QTest::newRow("busy in between") << u"a!abb"_s << u"ab"_s;
        QTest::newRow("held") << u"-aa-a"_s << u"a"_s;
        QTest::newRow("failed") << u"aa?bb"_s << u"a"_s;
    }
    void reads()
    {
        QFETCH(QString, screen);
        QString read;
        bool hasFailed = false;
        const auto next = [&] {
            const QChar shown = screen.isEmpty() ? u'?' : screen[0];
            screen.remove(0, 1);
            return shown;
        };
        const auto capture = [&] {
            const QChar shown = next();
            const auto code = shown == u'!' ? u"ocr_busy"_s : u"region_required"_s;
            return shown == u'!' || shown == u'?'
                       ? Task<QByteArray>::failed(std::make_exception_ptr(ChannelFailure(code)))
                       : Task<QByteArray>::ready(QByteArray(1, shown.toLatin1()));
        };
        const auto reading = std::make_shared<LiveAiReading>(
            LiveAiReading::Game{.isHeld = [&] { return screen.startsWith(u'-') && next() == u'-'; },
                                .capture = capture,
                                .read =
                                    [](const QByteArray &picture) {
                                        return Task<std::optional<QString>>::ready(QString::fromLatin1(picture));
                                    },
                                .found = [&](const QString &text) { read += text; },
                                .failed = [&](const std::exception_ptr &) { hasFailed = true; }},
            std::chrono::milliseconds(0));
        reading->start();
        QTRY_VERIFY(hasFailed);
        QVERIFY(!reading->isRunning());
        QTEST(read, "read");
    }
};

QTEST_GUILESS_MAIN(LiveAiReadingTest)
#include "live_ai_reading_test.moc"
