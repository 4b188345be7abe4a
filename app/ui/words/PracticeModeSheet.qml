import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Words

// How to practise: closes with "quiz" or "listen".
SheetContent {
    title: L10n.t("words.practiceModeTitle")

    PickerSheetRow {
        objectName: "practice-mode-quiz"
        icon.name: "cards"
        text: L10n.t("words.practiceModeQuiz")
        focus: true
        onClicked: Overlays.close("quiz")
    }
    PickerSheetRow {
        objectName: "practice-mode-listen"
        icon.name: "headphones"
        text: L10n.t("words.practiceModeListen")
        onClicked: Overlays.close("listen")
    }
}
