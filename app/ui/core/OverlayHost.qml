import QtQuick
import Tamiro.Core

// Shows what the container's `Overlays` are asked for. A window places one over its content, filling it.
Item {
    id: host

    // Sheets and notices keep to what lies right of it.
    readonly property real sidebarWidth: {
        const scope = Overlays.shared.sidebarScope
        return scope && scope.visible && width >= scope.sidebarFrom ? scope.sidebarWidth : 0
    }

    function show(overlay) {
        [noticeLayer, popoverLayer, dialogLayer, sheetLayer][overlay.kind].createObject(host, { overlay: overlay })
    }

    Component.onCompleted: Overlays.shared.open.forEach(show)
    Connections {
        target: host.Overlays.shared
        function onOpened(overlay) { host.show(overlay) }
    }

    Component { id: noticeLayer; NoticeLayer {} }
    Component { id: popoverLayer; PopoverLayer {} }
    Component { id: dialogLayer; DialogLayer {} }
    Component { id: sheetLayer; SheetLayer {} }
}
