#include "app/ui/core/overlays.h"
#include "tests/support/qml_view.h"
#include "tests/support/silent_player.h"

#include <QQuickItem>

using namespace Qt::StringLiterals;

// Takes its time before a text is heard.
class SlowPlayer : public SilentPlayer
{
public:
    Completer<> begun;
    void begin()
    {
        begun = {};
        speaking = begun.task();
    }
    Task<> stop() override
    {
        begun.complete();
        return SilentPlayer::stop();
    }
};

class ReadAloudTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void speakOnceAndTellFailures()
    {
        const auto player = std::make_shared<SlowPlayer>();
        player->begin();
        ProviderContainer container({silentSpeech(player)});
        const auto view = showQml("import Tamiro.Core\nReadAloudButton { spoken: '食べる' }", container);
        QObject *button = view->rootObject();

        QTest::mouseClick(view.get(), Qt::LeftButton, {}, {10, 10});
        QTest::mouseClick(view.get(), Qt::LeftButton, {}, {10, 10});
        QCOMPARE(player->texts(), QStringList{u"食べる"_s});
        QCOMPARE(player->spoken.first().voice, u"ja-JP"_s);
        player->begun.fail(std::make_exception_ptr(std::runtime_error("no voice")));
        const auto overlays = container.read(overlaysProvider);
        QCOMPARE(overlays->open().size(), 1);
        QCOMPARE(overlays->open().first()->properties()[u"variant"_s].toInt(), int(TamiroNoticeVariant::Warning));
        QVERIFY(!button->property("loading").toBool());

        for (const QString &next : {u"飲む"_s, u"見る"_s}) { // the next card
            player->begin();
            QTest::mouseClick(view.get(), Qt::LeftButton, {}, {10, 10});
            QVERIFY(button->property("loading").toBool());
            button->setProperty("spoken", next);
            QVERIFY(!button->property("loading").toBool());
        }
        QCOMPARE(player->texts(), (QStringList{u"食べる"_s, u"食べる"_s, u"飲む"_s}));
        QCOMPARE(player->stops, 2);
        button->setProperty("spoken", u"食べる"_s);
        QCOMPARE(player->stops, 2); // what is heard by now goes on
    }

    // As an example's does with its card.
    void aButtonThatGoesWithdrawsWhatIsNotHeardYet()
    {
        const auto player = std::make_shared<SlowPlayer>();
        ProviderContainer container({silentSpeech(player)});
        const auto view = showQml("import QtQuick\nimport Tamiro.Core\n"
                                  "Column { property int count: 1; Repeater { model: parent.count; "
                                  "ReadAloudButton { spoken: '食べる' } } }",
                                  container);
        QObject *column = view->rootObject();

        for (const bool isHeard : {false, true}) {
            player->begin();
            player->stops = 0;
            column->setProperty("count", 1);
            QTRY_COMPARE(column->property("implicitHeight").toReal() > 0, true);
            QTest::mouseClick(view.get(), Qt::LeftButton, {}, {10, 10});
            if (isHeard)
                player->begun.complete();
            column->setProperty("count", 0);
            QTRY_COMPARE(column->property("implicitHeight").toReal(), 0);
            QTRY_COMPARE(player->stops, isHeard ? 0 : 1);
        }
        QCOMPARE(player->texts().size(), 2);
    }
};

QTEST_MAIN(ReadAloudTest)
#include "read_aloud_test.moc"
