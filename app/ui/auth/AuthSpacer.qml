import QtQuick

// A gap in an `AuthBottomAnchored`: of a fixed `size`, or with a `weight`, by which such gaps share the free height.
Item {
    property int size: 0
    property real weight: 0
    property real maximum: Infinity

    width: 1
    height: weight > 0 && parent ? Math.floor(Math.min(maximum, parent.freeHeight * weight / parent.weights)) : size
}
