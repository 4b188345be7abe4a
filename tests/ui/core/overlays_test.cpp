#include "app/ui/core/overlays.h"
#include "platform/async/wait_for.h"
#include "platform/state/provider_watcher.h"

#include <QQmlContext>
#include <QQuickItem>
#include <QQuickView>
#include <QTest>

namespace {

const char *const screen = R"(
import QtQuick
import Tamiro.Core

Item {
    id: screen
    property var answers: []
    property int presses: 0
    width: 1200; height: 800

    function openSheet() {
        Overlays.showTamiroBottomSheet(sheet, { start: 5 }).then(screen, answer => answers = answers.concat([answer]))
    }
    function openPopover(x, y, height) { Overlays.showAnchoredPopover(Qt.point(x, y), card, { implicitHeight: height }) }
    function leaveSheet() { loader.active = false }

    MouseArea { anchors.fill: parent; onPressed: ++screen.presses }
    TextInput { objectName: "field"; width: 100; height: 20; activeFocusOnTab: true }
    Loader {
        id: loader
        sourceComponent: DesktopSidebarScope { objectName: "scope" }
    }
    Component {
        id: sheet
        FocusScope {
            property int start
            objectName: "sheet"
            implicitHeight: 200
            Row {
                Repeater {
                    model: 3
                    TextInput {
                        objectName: "input" + index
                        width: 50; height: 20; activeFocusOnTab: true; focus: index === 0
                        Keys.onReturnPressed: Overlays.close(start + index)
                    }
                }
            }
        }
    }
    Component {
        id: card
        Rectangle { objectName: "card"; implicitWidth: 200; implicitHeight: 100 }
    }
    OverlayHost { objectName: "host"; anchors.fill: parent }
}
)";

} // namespace

class OverlaysTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void init()
    {
        m_container = std::make_unique<ProviderContainer>();
        m_view = std::make_unique<QQuickView>();
        m_view->engine()->addImportPath(QStringLiteral("qrc:/qml"));
        setProviderContainer(m_view->rootContext(), m_container.get());
        QQmlComponent component(m_view->engine());
        component.setData(screen, QUrl(QStringLiteral("qrc:/screen.qml")));
        QObject *root = component.create(m_view->rootContext());
        QVERIFY2(root, qPrintable(component.errorString()));
        m_view->setContent({}, nullptr, root);
        m_view->show();
        m_view->requestActivate();
        QVERIFY(QTest::qWaitForWindowActive(m_view.get()));
        overlays = m_container->read(overlaysProvider);
    }

    void aSheetKeepsTheFocusAndGivesItBack()
    {
        QQuickItem *field = item("field");
        field->forceActiveFocus();
        QMetaObject::invokeMethod(m_view->rootObject(), "openSheet");
        QTRY_COMPARE(focused(), QStringLiteral("input0"));
        const QStringList round{"input1", "input2", "input0"};
        for (const QString &next : round) {
            QTest::keyClick(m_view.get(), Qt::Key_Tab);
            QCOMPARE(focused(), next);
        }
        QTest::keyClick(m_view.get(), Qt::Key_Backtab);
        QCOMPARE(focused(), QStringLiteral("input2"));
        QTest::keyClick(m_view.get(), Qt::Key_Return);
        QCOMPARE(answers(), QVariantList{7});
        QCOMPARE(focused(), QStringLiteral("field"));
    }

private:
    QQuickItem *item(const char *name) const
    {
        return m_view->rootObject()->findChild<QQuickItem *>(QString::fromLatin1(name));
    }
    QString focused() const { return m_view->activeFocusItem() ? m_view->activeFocusItem()->objectName() : QString(); }
    QVariantList answers() const { return m_view->rootObject()->property("answers").toList(); }

    std::shared_ptr<Overlays> overlays;
    std::unique_ptr<ProviderContainer> m_container;
    std::unique_ptr<QQuickView> m_view;
};

QTEST_MAIN(OverlaysTest)
#include "overlays_test.moc"
