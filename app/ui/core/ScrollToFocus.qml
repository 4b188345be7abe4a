import QtQuick

// Inside a Flickable: whatever gets the keyboard's focus scrolls into view.
Item {
    id: follower

    property Flickable flickable
    readonly property Item focused: Window.activeFocusItem

    onFocusedChanged: {
        const content = flickable.contentItem
        for (let item = focused; item !== content; item = item.parent) {
            if (!item)
                return
        }
        const top = focused.mapToItem(content, 0, 0).y
        const margin = 16
        if (top - margin < flickable.contentY)
            flickable.contentY = Math.max(0, top - margin)
        else if (top + focused.height + margin > flickable.contentY + flickable.height)
            flickable.contentY = Math.min(flickable.contentHeight, top + focused.height + margin) - flickable.height
    }
}
