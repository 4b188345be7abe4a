import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// A titled card around a chart, which is only made when there is something to show.
TamiroCard {
    id: section

    property string title
    property string subtitle
    property bool isEmpty: false
    property real emptyHeight: 180
    default property alias chart: chartLoader.sourceComponent

    width: parent?.width ?? implicitWidth
    implicitWidth: 400
    implicitHeight: column.height + 40
    border.color: Theme.outline

    Column {
        id: column
        x: 20
        y: 20
        width: parent.width - 40

        TamiroText {
            width: parent.width
            text: section.title
            style: Theme.titleSmall
            Accessible.role: Accessible.Heading
        }
        TamiroText {
            width: parent.width
            visible: text
            topPadding: 2
            text: section.subtitle
            style: Theme.labelLarge
            color: Theme.mutedText
        }
        Item {
            width: 1
            height: 20
        }
        Loader {
            id: chartLoader
            width: parent.width
            active: !section.isEmpty
            visible: active
        }
        TamiroText {
            width: parent.width
            height: section.emptyHeight
            visible: section.isEmpty
            horizontalAlignment: Text.AlignHCenter
            verticalAlignment: Text.AlignVCenter
            text: L10n.t("stats.noData")
            color: Theme.mutedText
        }
    }
}
