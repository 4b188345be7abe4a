import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// A change that can be ticked, with what it would do.
Pressable {
    id: row

    property string title
    property string detail

    text: title
    Accessible.description: detail
    leftPadding: 30
    topPadding: 6
    bottomPadding: 6
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    opacity: enabled ? 1 : 0.6

    CheckMark {
        x: 2
        y: row.topPadding + 2
        checked: row.on
        FocusRing { control: row; controlRadius: 4 }
    }
    contentItem: Column {
        spacing: 2
        TamiroParagraph {
            width: parent.width
            text: row.title
            leading: 1.4
        }
        TamiroParagraph {
            width: parent.width
            visible: text
            text: row.detail
            style: Theme.bodySmall
            leading: 1.4
            color: Theme.mutedText
        }
    }
}
