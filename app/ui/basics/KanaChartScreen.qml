import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

// All kana of one script; each tells how it is written.
SettingsPage {
    id: screen

    required property string script // "hiragana" or "katakana"

    title: script === "hiragana" ? L10n.t("basics.hiraganaChart") : L10n.t("basics.katakanaChart")

    Component {
        id: strokes
        SheetContent {
            id: sheet
            required property string kana
            title: ""
            Accessible.name: kana
            StrokeDiagram {
                width: parent.width
                kana: sheet.kana
            }
        }
    }
    Repeater {
        model: Kana.charts(screen.script)

        Column {
            id: chart
            required property var modelData
            required property int index

            width: parent.width
            bottomPadding: 24
            spacing: 8

            SectionOverline { text: L10n.t(chart.modelData.title) }
            KanaGrid {
                label: L10n.t(chart.modelData.title)
                rows: chart.modelData.rows
                TourAnchor.name: chart.index === 0 ? "basics.kana" : ""
                onTapped: kana => Overlays.showTamiroBottomSheet(strokes, { kana: kana }, { isScrollControlled: true })
            }
        }
    }
    SectionOverline {
        bottomPadding: 8
        text: L10n.t("basics.sokuonChoon")
    }
    TamiroParagraph {
        width: parent.width
        text: L10n.t("basics.sokuonRule")
        color: Theme.mutedText
    }
    TamiroParagraph {
        width: parent.width
        text: L10n.t("basics.choonRule")
        color: Theme.mutedText
    }
}
