import QtQuick
import QtQuick.Templates as T
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Scan
import Tamiro.Theme

// The text that was searched for words, with what became of it.
SheetContent {
    id: sheet

    property var scan // a ScanState

    title: L10n.t("scan.sourceTextTitle")
    description: L10n.t("scan.sourceTextNormalizedHint")
    spacing: 12

    Flow { // what the colours mean
        width: parent.width
        spacing: 12

        TamiroText {
            text: L10n.t("scan.sourceLegendExtracted")
            style: Theme.bodySmall
        }
        TamiroText {
            text: L10n.t("scan.sourceLegendSkipped")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
    Rectangle {
        width: parent.width
        height: Math.min(text.height + 24, 320)
        radius: Theme.cardRadius
        color: "transparent"
        border { width: view.activeFocus ? 2 : 1; color: view.activeFocus ? Theme.accent : Theme.outline }

        Flickable {
            id: view
            objectName: "scan-source-text"
            anchors { fill: parent; margins: 12 }
            contentHeight: text.height
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            activeFocusOnTab: contentHeight > height
            Accessible.role: Accessible.StaticText
            Accessible.name: text.text
            Keys.onPressed: event => event.accepted = scroller.takeKey(event)
            T.ScrollBar.vertical: TamiroScrollBar {}

            ScrollToFocus {
                id: scroller
                flickable: view
            }
            HighlightedSourceText {
                id: text
                width: view.width
                scan: sheet.scan
            }
        }
    }
    Column { // words found nowhere in the text
        width: parent.width
        visible: sheet.scan.unmatchedTerms.length > 0
        spacing: 4

        TamiroText {
            text: L10n.t("scan.sourceUnmatched", { n: sheet.scan.unmatchedTerms.length })
            style: Theme.bodySmall
            color: Theme.mutedText
        }
        TamiroParagraph {
            width: parent.width
            text: sheet.scan.unmatchedTerms.join(", ")
        }
        TamiroParagraph {
            width: parent.width
            text: L10n.t("scan.sourceUnmatchedHint")
            style: Theme.bodySmall
            color: Theme.mutedText
        }
    }
}
