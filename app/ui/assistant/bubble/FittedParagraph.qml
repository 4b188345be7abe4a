import QtQuick
import Tamiro.Core

// As wide as its longest line, but not wider than `room`.
TamiroParagraph {
    required property real room
    // The implicit width of a text that wraps changes with its width, which therefore must not depend on it then.
    readonly property bool wraps: Math.ceil(implicitWidth) > room

    width: wraps ? room : Math.ceil(implicitWidth)
}
