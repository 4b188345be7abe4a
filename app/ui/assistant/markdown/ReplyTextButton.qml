import QtQuick
import QtQuick.Templates as T
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.Theme

// A source's number, or a search that the reply offers, in the middle of its text.
Pressable {
    id: button

    required property var modelData // {text, citation, address}
    required property int index
    required property Item reply // the AssistantMarkdown
    readonly property bool isCitation: modelData.citation >= 0
    readonly property var source: isCitation ? reply.source(modelData.citation) : undefined

    objectName: isCitation ? "assistant-webcitation-open-" + modelData.citation : "assistant-search-open-" + index
    text: modelData.text
    enabled: isCitation || reply.complete
    font: isCitation ? Theme.labelSmall : reply.style
    onClicked: AssistantLink.open(isCitation ? source.address : modelData.address)
    onHoveredChanged: showTooltip(hovered)
    onVisualFocusChanged: showTooltip(visualFocus)

    property T.ToolTip tooltip
    function showTooltip(shown) {
        if (shown && isCitation && !tooltip)
            tooltip = tip.createObject(button);
        if (tooltip)
            tooltip.visible = shown;
    }
    Component {
        id: tip
        TamiroTooltip { text: button.source.title + "\n" + button.source.host }
    }

    contentItem: Text {
        leftPadding: button.isCitation ? 4 : 0
        text: button.text
        textFormat: Text.PlainText
        font.family: button.font.family
        font.pixelSize: button.font.pixelSize
        font.weight: button.font.weight
        font.underline: !button.isCitation
        color: Theme.accent
        elide: Text.ElideRight
        horizontalAlignment: button.isCitation ? Text.AlignHCenter : Text.AlignLeft
        verticalAlignment: Text.AlignVCenter
    }
    background: Item {
        Rectangle {
            anchors.fill: parent
            anchors.leftMargin: button.isCitation ? 4 : 0
            visible: button.isCitation || button.lit
            radius: 4
            color: button.lit ? Qt.alpha(Theme.accent, 0.08) : "transparent"
            border.width: button.isCitation ? 1 : 0
            border.color: Theme.accent
        }
    }
    FocusRing { controlRadius: 4 }
}
