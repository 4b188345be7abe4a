import QtQuick

// Wraps a window's screens: who presses beside the text field that holds the keyboard, or drags a list, has done with it.
Item {
    PointHandler {
        property Item holder

        onActiveChanged: {
            const focused = Window.activeFocusItem;
            if (active)
                holder = focused && focused.contains(focused.mapFromItem(parent, point.position)) ? null : focused;
            else if (holder && holder === focused) // no other control took it
                holder.focus = false;
        }
    }
}
