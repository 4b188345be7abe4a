import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// The text of a reply, as high as its content.
Column {
    id: markdown

    property string text
    property bool complete: true // while it isn't, links can't be opened and no readings are shown
    property var sources: [] // the QList<WebSource> that it cites
    property font style: Theme.bodyMedium
    property color color: Theme.onSurface

    TamiroParagraph {
        width: markdown.width
        text: markdown.text
        style: markdown.style
        color: markdown.color
    }
}
