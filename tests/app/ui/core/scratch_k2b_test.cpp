#include "app/theme/theme.h"
#include "tests/support/find_item.h"
#include <QQuickView>
#include <QQmlComponent>
#include <QTest>
class ScratchB : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void all()
    {
        QQuickView view;
        view.engine()->addImportPath(u"qrc:/qml"_s);
        QQmlComponent c(view.engine());
        c.setData("import QtQuick\nimport Tamiro.Core\nItem { width: 300; height: 300; TimeSpinner { objectName: 's'; to: 23; value: 5; label: 'x' } Rectangle { objectName: 'o'; y: 200; width: 50; height: 50; focus: false } }", {});
        auto *root = qobject_cast<QQuickItem *>(c.create());
        QVERIFY2(root, qPrintable(c.errorString()));
        view.setContent({}, nullptr, root);
        view.show();
        view.requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(&view));
        auto *s = findNamed(view.contentItem(), u"s"_s);
        auto *t = s->property("contentItem").value<QQuickItem *>();
        const auto say = [&](const char *what) {
            qInfo() << what << "text" << t->property("text") << "value" << s->property("value") << "sel"
                    << t->property("selectedText") << "cursor" << t->property("cursorPosition") << "focus"
                    << t->hasActiveFocus() << s->hasActiveFocus();
        };
        const auto at = [&](qreal y) { return s->mapToScene({s->width() / 2, y}).toPoint(); };
        say("start");
        t->forceActiveFocus(Qt::TabFocusReason);
        say("focus");
        QTest::keyClick(&view, '1'); QTest::keyClick(&view, '0');
        say("10");
        QTest::keyClick(&view, Qt::Key_Up);
        say("up");
        t->setProperty("text", "");
        QTest::keyClick(&view, '1'); QTest::keyClick(&view, '0');
        say("10");
        QTest::mouseClick(&view, Qt::LeftButton, {}, at(10));
        say("up clicked");
        QTest::keyClick(&view, '1'); QTest::keyClick(&view, '0');
        say("10");
        QWheelEvent wheel(at(60), view.mapToGlobal(at(60)), {}, {0, 120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&view, &wheel);
        say("wheel");
        QTest::mouseClick(&view, Qt::LeftButton, {}, at(60));
        say("clicked text");
    }
};
QTEST_MAIN(ScratchB)
#include "scratch_k2b_test.moc"
