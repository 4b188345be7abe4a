import QtQuick
import Tamiro.Core

// Where the keyboard is while it serves a whole page and none of its controls. Screen readers say there what the page
// shows, and, from then on, only what is new of it.
Item {
    id: rest

    required property Item serves // the Tab key goes on in there, and back to what is before it
    property string spoken
    property string news: spoken

    focus: true
    Accessible.role: Accessible.StaticText
    Accessible.name: spoken

    News { message: rest.news }
}
