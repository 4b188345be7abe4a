import QtQuick
import Tamiro.Core
import Tamiro.GameOcr
import Tamiro.L10n
import Tamiro.State
import Tamiro.Theme

// A capture with its regions, on which the user draws another one. With the keyboard, Enter begins a rectangle, the
// arrows move it and with Shift change its size, and Enter takes it.
Item {
    id: canvas
    objectName: "game-profile-region-draw"

    property var image
    property var regions
    property string markedId // the region that will be replaced
    property var drawn // the rectangle so far, in parts of the picture
    readonly property bool visualFocus: activeFocus

    signal finished(rect rectangle)

    function finish() {
        const rectangle = drawn;
        drawn = undefined;
        if (rectangle)
            finished(rectangle);
    }
    function nudge(event) {
        const step = 0.02;
        const way = {
            [Qt.Key_Left]: [-step, 0], [Qt.Key_Right]: [step, 0], [Qt.Key_Up]: [0, -step], [Qt.Key_Down]: [0, step]
        }[event.key];
        if (!way || !drawn)
            return false;
        const sizes = event.modifiers & Qt.ShiftModifier;
        const width = Math.max(step, Math.min(1 - drawn.x, drawn.width + (sizes ? way[0] : 0)));
        const height = Math.max(step, Math.min(1 - drawn.y, drawn.height + (sizes ? way[1] : 0)));
        drawn = Qt.rect(Math.max(0, Math.min(1 - width, drawn.x + (sizes ? 0 : way[0]))),
                        Math.max(0, Math.min(1 - height, drawn.y + (sizes ? 0 : way[1]))), width, height);
        return true;
    }

    activeFocusOnTab: true
    Accessible.role: Accessible.Graphic
    Accessible.name: L10n.t("gameOcr.profileDrag")
    Keys.onReturnPressed: event => event.accepted = takeEnter(event)
    Keys.onEnterPressed: event => event.accepted = takeEnter(event)
    Keys.onEscapePressed: event => {
        event.accepted = drawn !== undefined;
        drawn = undefined;
    }
    Keys.onPressed: event => event.accepted = nudge(event)
    onActiveFocusChanged: if (!activeFocus)
        drawn = undefined

    function takeEnter(event) {
        if (event.isAutoRepeat)
            return true;
        if (drawn)
            finish();
        else
            drawn = Qt.rect(0.3, 0.4, 0.4, 0.2);
        return true;
    }

    component Outline: Rectangle {
        property rect part
        property string label

        x: part.x * canvas.width
        y: part.y * canvas.height
        width: part.width * canvas.width
        height: part.height * canvas.height
        color: "transparent"
        border { width: 2; color: Theme.accent }

        Rectangle { // to be seen on pictures of any colour
            anchors { fill: parent; margins: -1 }
            color: "transparent"
            border.color: "white"
        }
        Rectangle {
            width: Math.min(tag.implicitWidth + 10, Math.max(parent.width, 48))
            height: tag.height + 4
            visible: parent.label
            color: parent.border.color

            TamiroText {
                id: tag
                x: 5; y: 2
                width: parent.width - 10
                text: parent.parent.label
                style: Theme.labelLarge
                color: Theme.surface
            }
        }
    }

    RoundedImage {
        anchors.fill: parent
        image: canvas.image
    }
    Repeater {
        model: RecordModel { records: canvas.regions }

        Outline {
            required property var record
            part: Qt.rect(record.left, record.top, record.right - record.left, record.bottom - record.top)
            label: record.label
            border.color: record.id === canvas.markedId ? Theme.warning : Theme.accent
        }
    }
    Outline {
        visible: canvas.drawn !== undefined
        part: canvas.drawn ?? Qt.rect(0, 0, 0, 0)
        border.color: Theme.error
    }
    MouseArea {
        property point start
        property bool isDrawing: false // and not another button pressed

        function pointOf(mouse) {
            return Qt.point(Math.max(0, Math.min(1, mouse.x / width)), Math.max(0, Math.min(1, mouse.y / height)));
        }

        anchors.fill: parent
        acceptedButtons: Qt.AllButtons
        cursorShape: Qt.CrossCursor
        preventStealing: true // by what scrolls
        onPressed: mouse => {
            isDrawing = mouse.buttons === Qt.LeftButton;
            canvas.drawn = undefined;
            start = pointOf(mouse);
        }
        onPositionChanged: mouse => {
            if (!isDrawing)
                return;
            const end = pointOf(mouse);
            canvas.drawn = Qt.rect(Math.min(start.x, end.x), Math.min(start.y, end.y),
                                   Math.abs(end.x - start.x), Math.abs(end.y - start.y));
        }
        onReleased: canvas.finish()
        onCanceled: canvas.drawn = undefined
    }
    FocusRing {
        control: canvas
        controlRadius: 0
    }
}
