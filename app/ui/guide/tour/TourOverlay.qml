import QtQuick
import Tamiro.Core
import Tamiro.Guide
import Tamiro.Theme

// Dims the screen but for the control that the tour speaks of, and explains that on a card. Nothing below gets any input.
FocusScope {
    id: overlay

    required property var tour // a TourState
    readonly property bool hasHole: tour.rect.width > 0
    readonly property rect hole: hasHole ? Qt.rect(tour.rect.x - 6, tour.rect.y - 6, tour.rect.width + 12, tour.rect.height + 12)
        : Qt.rect(0, 0, 0, 0)
    readonly property Item focused: Window.activeFocusItem

    signal next
    signal back
    signal stopped

    // A press beside the card, or its absence between two screens, takes the focus off its buttons.
    onFocusedChanged: if (focused === overlay)
        Qt.callLater(card.takeKeyboard)

    Keys.onEscapePressed: stopped()
    Keys.onTabPressed: circle.enter(true)
    Keys.onBacktabPressed: circle.enter(false)
    Keys.onPressed: event => event.accepted = true

    TourSpotlight {
        anchors.fill: parent
        hole: overlay.hole
    }
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.AllButtons
        hoverEnabled: true
        cursorShape: Qt.ArrowCursor
        onWheel: wheel => wheel.accepted = true
    }
    FocusCircle {
        id: circle
        anchors.fill: parent

        TourCard {
            id: card

            readonly property real holeBottom: overlay.hole.y + overlay.hole.height
            readonly property real roomNeeded: fullHeight + 2 * 12
            readonly property bool fitsBelow: overlay.hasHole && overlay.height - holeBottom >= roomNeeded
            readonly property bool fitsAbove: overlay.hasHole && overlay.hole.y >= roomNeeded

            readonly property real place: fitsBelow ? holeBottom + 12 : fitsAbove ? overlay.hole.y - 12 - fullHeight
                : (overlay.height - fullHeight) / 2

            x: 20
            y: Math.max(0, Math.min(place, overlay.height - fullHeight)) // its buttons stay in the window, however long the text
            width: overlay.width - 40
            visible: !overlay.tour.moving
            tour: overlay.tour
            onVisibleChanged: if (visible && overlay.activeFocus)
                takeKeyboard()
            onNext: overlay.next()
            onBack: overlay.back()
            onStopped: overlay.stopped()

            Behavior on y {
                enabled: card.visible && !Theme.reducedMotion
                NumberAnimation { duration: 200; easing.type: Easing.OutCubic }
            }
        }
    }
}
