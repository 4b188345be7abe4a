import QtQuick
import Tamiro.Core
import Tamiro.Theme

// One piece in each of its states, with its name in the margin.
Item {
    id: piece
    property string title
    default property alias states_: flow.data

    width: parent.width
    height: Math.max(20, flow.height)

    TamiroText {
        width: 130
        text: piece.title
        style: Theme.labelLarge
        color: Theme.mutedText
    }
    Flow {
        id: flow
        x: 140
        width: parent.width - x
        spacing: 12
    }
}
