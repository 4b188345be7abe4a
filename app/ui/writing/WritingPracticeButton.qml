import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Writing

// Lets the learner practise writing a word. It is an icon; `kind: TamiroButton.Outline` adds its label.
TamiroButton {
    property string term
    property string reading

    kind: TamiroButton.FramedIcon
    icon.name: "ballpen"
    text: L10n.t("handwriting.title")
    onClicked: WritingPractice.open(term, reading)
}
