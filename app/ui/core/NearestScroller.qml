import QtQuick
import Tamiro.Core

// The keyboard is on a title, or on a button beside what scrolls: the keys that scroll mean the nearest, where the item
// around says `Keys.onPressed: event => event.accepted = scroller.takeKey(event)`.
Item {
    id: nearest

    property Item scope: parent // nothing beyond it is meant

    function scrollerNear(item) {
        for (let place = item; place && place !== scope?.parent; place = place.parent) {
            const scroller = scrollerIn(place);
            if (scroller)
                return scroller;
        }
        return null;
    }
    function scrollerIn(item) {
        if (!item.visible || item instanceof ScrollToFocus || item instanceof RecordList)
            return item.visible ? item : null;
        for (let i = 0; i < item.children.length; ++i) {
            const scroller = scrollerIn(item.children[i]);
            if (scroller)
                return scroller;
        }
        return null;
    }
    // Gives it the keyboard, if there is one.
    function enter() {
        const scroller = scrollerNear(Window.activeFocusItem);
        (scroller?.flickable ?? scroller)?.forceActiveFocus(Qt.TabFocusReason);
        return !!scroller;
    }
    function takeKey(event) {
        const keys = [Qt.Key_Up, Qt.Key_Down, Qt.Key_PageUp, Qt.Key_PageDown, Qt.Key_Home, Qt.Key_End];
        const focused = Window.activeFocusItem;
        const isTyping = focused?.cursorPosition !== undefined;
        if (!keys.includes(event.key) || event.modifiers & ~Qt.KeypadModifier || isTyping)
            return false;
        return scrollerNear(focused)?.takeKey(event) ?? false;
    }
}
