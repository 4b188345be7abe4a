import QtQuick
import Tamiro.Shell
import Tamiro.Theme

// Shows the topmost page of a stack. Those below keep their state; only a page that comes in moves.
FocusScope {
    id: stack

    property var pages // a PageModel
    property bool entering: false

    Repeater {
        id: repeater
        model: stack.pages

        delegate: FocusScope {
            id: pageInView
            required property int index
            required property var page
            readonly property bool onTop: index === repeater.count - 1

            anchors.fill: parent
            focus: onTop
            // The page below shows through until the new one covers it.
            visible: onTop || (stack.entering && index === repeater.count - 2)
            enabled: onTop
            onPageChanged: {
                for (const name in screen.item ? page.properties : {})
                    screen.item[name] = page.properties[name];
            }
            onOnTopChanged: {
                if (onTop)
                    reveal.restart();
            }

            Loader {
                id: screen
                width: parent.width
                height: parent.height
                focus: true
                Component.onCompleted: {
                    setSource(pageInView.page.source, pageInView.page.properties);
                    if (pageInView.index > 0 && !Theme.reducedMotion)
                        enter.start();
                }
            }

            ParallelAnimation {
                id: enter
                onStarted: stack.entering = true
                onFinished: stack.entering = false
                NumberAnimation { target: pageInView; property: "opacity"; from: 0; to: 1; duration: 200; easing.type: Easing.OutQuad }
                NumberAnimation { target: screen; property: "y"; from: pageInView.height * 0.02; to: 0; duration: 200; easing.type: Easing.OutQuad }
            }
            // Coming back to a page is a shorter way than opening one.
            NumberAnimation {
                id: reveal
                target: pageInView
                property: "opacity"
                from: 0.4
                to: 1
                duration: Theme.reducedMotion ? 0 : 160
                easing.type: Easing.OutQuad
            }
        }
    }
}
