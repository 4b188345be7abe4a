import QtQuick
import Tamiro.Core

// Marks the tab content of the main window: while it is on screen, sheets and notices keep to the area right of the
// sidebar.
Item {
    readonly property int sidebarWidth: 224
    readonly property int sidebarFrom: 900 // the width of a window from which on it has a sidebar

    Component.onCompleted: Overlays.shared.sidebarScope = this
}
