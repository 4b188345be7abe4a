import QtQuick
import Tamiro.Core
import Tamiro.Routing
import Tamiro.Shell
import Tamiro.Theme

// Everything the router has open: a page alone, or the tabs with what lies over them.
FocusScope {
    id: view

    readonly property Router router: Navigator.router

    PageStack {
        anchors.fill: parent
        focus: !view.router.showsTabs
        visible: focus
        pages: view.router.alone
    }
    Loader {
        anchors.fill: parent
        active: view.router.showsTabs
        focus: active && view.router.overTabs.count === 0
        visible: focus
        sourceComponent: ScaffoldWithNavBar { focus: true }
    }
    DesktopContentWidth {
        anchors.fill: parent
        visible: view.router.showsTabs && view.router.overTabs.count > 0
        PageStack {
            anchors.fill: parent
            focus: view.router.showsTabs && view.router.overTabs.count > 0
            pages: view.router.overTabs
        }
    }
}
