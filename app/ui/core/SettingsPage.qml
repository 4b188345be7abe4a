import QtQuick
import Tamiro.Core
import Tamiro.Routing

// A page of settings or of the account: what it holds scrolls under its header, above the main button.
//
//     SettingsPage { title: …; FormTextField { … }; bar: CtaBar { primary: … } }
FocusScope {
    id: page

    property string title
    property var back: () => Navigator.pop() // null on the first page of a tab
    property alias actions: header.actions
    property alias bar: column.bar
    property alias spacing: column.spacing
    property alias contentY: column.contentY
    property alias bottomPadding: column.bottomPadding
    readonly property alias content: column // below the header
    default property alias body: column.body

    TamiroHeader {
        id: header
        anchors.horizontalCenter: parent.horizontalCenter
        width: column.columnWidth
        title: page.title
        back: page.back
    }
    PageColumn {
        id: column
        anchors { top: header.bottom; bottom: parent.bottom; left: parent.left; right: parent.right }
        focus: true
        label: page.title
    }
}
