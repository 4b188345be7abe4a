#include "app/ui/core/overlays.h"
#include "platform/state/provider_watcher.h"
#include "tests/support/silent_player.h"

#include <QQmlContext>
#include <QQuickItem>
#include <QQuickView>
#include <QTest>

using namespace Qt::StringLiterals;

class ReadAloudTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void speakOnceAndTellFailures()
    {
        const auto player = std::make_shared<SilentPlayer>();
        const Completer<> speaking;
        player->speaking = speaking.task();
        ProviderContainer container({silentSpeech(player)});
        QQuickView view;
        view.engine()->addImportPath(u"qrc:/qml"_s);
        setProviderContainer(view.rootContext(), &container);
        QQmlComponent component(view.engine());
        component.setData("import Tamiro.Core\nReadAloudButton { spoken: '食べる' }", {});
        QObject *button = component.create(view.rootContext());
        QVERIFY2(button, qPrintable(component.errorString()));
        view.setContent({}, nullptr, button);
        view.show();
        QVERIFY(QTest::qWaitForWindowExposed(&view));

        QTest::mouseClick(&view, Qt::LeftButton, {}, {10, 10});
        QTest::mouseClick(&view, Qt::LeftButton, {}, {10, 10});
        QCOMPARE(player->texts(), QStringList{u"食べる"_s});
        QCOMPARE(player->spoken.first().voice, u"ja-JP"_s);
        speaking.fail(std::make_exception_ptr(std::runtime_error("no voice")));
        const auto overlays = container.read(overlaysProvider);
        QCOMPARE(overlays->open().size(), 1);
        QCOMPARE(overlays->open().first()->properties()[u"variant"_s].toInt(), int(TamiroNoticeVariant::Warning));
        QVERIFY(!button->property("loading").toBool());
    }
};

QTEST_MAIN(ReadAloudTest)
#include "read_aloud_test.moc"
