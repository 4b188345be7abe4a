import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Theme

// Where grammar begins: the forms of verbs and adjectives, and the points of each JLPT level.
SettingsPage {
    title: L10n.t("basics.grammar")

    GrammarLevels { id: levels }

    TamiroParagraph {
        width: parent.width
        bottomPadding: 16
        text: L10n.t("basics.grammarHubIntro")
        color: Theme.mutedText
    }
    SettingsGroup {
        SettingsLink {
            objectName: "basics-grammar-foundation"
            location: "/settings/basics/grammar/foundation"
            title: L10n.t("basics.grammarFoundation")
            TourAnchor.name: "grammar.levels"
        }
    }
    SectionOverline {
        bottomPadding: 8
        text: L10n.t("basics.grammarJlpt")
    }
    AsyncView {
        width: parent.width
        height: Math.max(implicitHeight, 260)
        value: levels.state
        retry: () => levels.invalidate()
        skeleton: SkeletonList {
            count: 5
            itemHeight: 44
            horizontalPadding: 0
        }
        Column {
            Repeater {
                model: [5, 4, 3, 2, 1]
                SettingsRow {
                    required property int modelData
                    objectName: "basics-grammar-n" + modelData
                    title: L10n.t("basics.grammarLevel", { n: modelData })
                    value: L10n.t("basics.grammarCount", { n: Grammar.countOf(levels.state.value, modelData) })
                    isLast: modelData === 1
                    onClicked: Navigator.push("/settings/basics/grammar/n" + modelData)
                }
            }
        }
    }
}
