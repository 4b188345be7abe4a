import QtQuick
import Tamiro.Basics
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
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
        SettingsRow {
            objectName: "basics-hiragana"
            icon.name: "language-hiragana"
            title: L10n.t("basics.hiraganaChart")
            onClicked: Navigator.push("/settings/basics/kana/hiragana")
        }
        SettingsRow {
            objectName: "basics-katakana"
            icon.name: "language-katakana"
            title: L10n.t("basics.katakanaChart")
            onClicked: Navigator.push("/settings/basics/kana/katakana")
        }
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

        SettingsRow {
            objectName: "basics-quiz-hiragana"
            TourAnchor.name: "basics.practice"
            icon.name: "cards"
            title: L10n.t("basics.quizHiragana")
            onClicked: Navigator.push("/settings/basics/quiz/hiragana")
        }
        SettingsRow {
            objectName: "basics-quiz-katakana"
            icon.name: "cards"
            title: L10n.t("basics.quizKatakana")
            onClicked: Navigator.push("/settings/basics/quiz/katakana")
        }
        SettingsRow {
            objectName: "basics-quiz-confusables"
            icon.name: "cards"
            title: L10n.t("basics.quizConfusables")
            onClicked: Navigator.push("/settings/basics/quiz/confusables")
        }
        SettingsLink {
            objectName: "basics-quiz-romaji"
            location: "/settings/basics/romaji-quiz"
            icon.name: "abc"
            title: L10n.t("basics.quizRomajiInput")
        }
    }
}
