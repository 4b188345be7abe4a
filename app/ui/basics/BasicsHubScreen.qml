import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings
import Tamiro.Theme

// Where the basics of Japanese begin: charts, typing, grammar and drills.
SettingsPage {
    title: L10n.t("basics.title")

    TamiroParagraph {
        width: parent.width
        bottomPadding: 16
        text: L10n.t("basics.intro")
        color: Theme.mutedText
    }
    SettingsGroup {
        SettingsLink {
            objectName: "basics-romaji"
            location: "/settings/basics/romaji"
            icon.name: "keyboard"
            title: L10n.t("basics.romajiTips")
        }
        SettingsLink {
            objectName: "basics-grammar"
            location: "/settings/basics/grammar"
            icon.name: "book"
            title: L10n.t("basics.grammar")
        }
    }
    SettingsGroup {
        title: L10n.t("basics.quizSection")

        SettingsLink {
            objectName: "basics-quiz-romaji"
            location: "/settings/basics/romaji-quiz"
            icon.name: "abc"
            title: L10n.t("basics.quizRomajiInput")
        }
    }
}
