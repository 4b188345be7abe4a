import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

GalleryPage {
    id: page
    hovered: refresh
    component Buttons: Row {
        id: buttons
        property int kind
        property string icon
        spacing: 12

        TamiroButton { kind: buttons.kind; text: L10n.t("common.save"); icon.name: buttons.icon }
        TamiroButton { kind: buttons.kind; text: L10n.t("common.save"); icon.name: buttons.icon; enabled: false }
        TamiroButton { kind: buttons.kind; text: L10n.t("common.save"); icon.name: buttons.icon; loading: true }
        TamiroButton {
            kind: buttons.kind
            text: L10n.t("common.save")
            icon.name: buttons.icon
            Component.onCompleted: if (buttons.kind === TamiroButton.Outline) page.focused = this
        }
        TamiroButton { kind: buttons.kind; text: L10n.t("common.unsavedChangesTitle"); icon.name: buttons.icon; width: 120 }
    }

    GalleryPiece { title: "Primary"; Buttons { kind: TamiroButton.Primary } }
    GalleryPiece { title: "Secondary"; Buttons { kind: TamiroButton.Secondary; icon: "refresh" } }
    GalleryPiece { title: "Destructive"; Buttons { kind: TamiroButton.Destructive; icon: "trash" } }
    GalleryPiece { title: "Outline"; Buttons { kind: TamiroButton.Outline } }
    GalleryPiece { title: "Chip"; Buttons { kind: TamiroButton.Chip } }
    GalleryPiece {
        title: "Icons"
        TamiroButton { id: refresh; kind: TamiroButton.Ghost; icon.name: "refresh"; text: L10n.t("common.refresh") }
        Repeater {
            model: [TamiroButton.Ghost, TamiroButton.GhostCompact, TamiroButton.FramedIcon]
            Row {
                spacing: 8
                TamiroButton { kind: modelData; icon.name: "refresh"; text: L10n.t("common.refresh") }
                TamiroButton { kind: modelData; icon.name: "refresh"; text: L10n.t("common.refresh"); enabled: false }
                TamiroButton { kind: modelData; icon.name: "refresh"; text: L10n.t("common.refresh"); loading: true }
            }
        }
    }
    GalleryPiece {
        title: "Inputs"
        TamiroInput { hint: L10n.t("common.search") }
        TamiroInput { text: "日本語 단어 words" }
        TamiroInput { text: "wrong"; invalid: true }
        TamiroInput { kind: TamiroInput.Filled; hint: L10n.t("common.search"); prefixIcon: "search" }
        TamiroInput {
            kind: TamiroInput.Filled
            text: "勉強"
            prefixIcon: "search"
            suffix: TamiroButton { kind: TamiroButton.GhostCompact; icon.name: "x" }
        }
        TamiroInput { text: L10n.t("common.unsavedChangesDescription"); enabled: false }
        TamiroInput { text: "勉強"; kind: TamiroInput.Filled; borderColor: Theme.error }
        TamiroTextArea { hint: L10n.t("common.unsavedChangesDescription"); maximumLength: 2000 }
        TamiroTextArea { text: "食べる\n飲む\n読む"; minimumLines: 1 }
        TamiroTextArea { text: "1\n2\n3\n4\n5\n6"; maximumLines: 4; Component.onCompleted: edit.cursorPosition = 9 }
    }
    GalleryPiece {
        title: "Choices"
        SwitchMark {}
        SwitchMark { on: true }
    }
    GalleryPiece {
        title: "Progress"
        TamiroProgress { value: 0 }
        TamiroProgress { value: 0.4 }
        TamiroProgress { value: 1 }
        ButtonSpinner {}
        DownloadProgressSection { width: 320; progress: 0.3; statusText: "30%" }
        DownloadProgressSection { width: 320; progress: 0.3; paused: true }
    }
    GalleryPiece {
        title: "Text"
        Column {
            spacing: 4
            TamiroText { style: Theme.headlineLarge; text: "Headline 단어 日本語" }
            TamiroText { style: Theme.titleLarge; text: "Title large 단어 日本語" }
            TamiroText { style: Theme.titleMedium; text: "Title medium 단어 日本語" }
            TamiroText { style: Theme.titleSmall; text: "Title small 단어 日本語" }
            TamiroText { style: Theme.bodyLarge; text: "Body large 단어 日本語" }
            TamiroText { text: "Body medium 단어 日本語" }
            TamiroText { style: Theme.bodySmall; text: "Body small 단어 日本語" }
            TamiroText { style: Theme.labelLarge; text: "Label large 단어 日本語"; color: Theme.mutedText }
            TamiroText { style: Theme.labelMedium; text: "LABEL MEDIUM 단어"; color: Theme.mutedText }
            TamiroText { style: Theme.labelSmall; text: "Label small 단어 日本語"; color: Theme.mutedText }
        }
        TamiroCard {
            width: 320
            height: paragraph.height + 32
            TamiroParagraph {
                id: paragraph
                x: 16
                y: 16
                width: parent.width - 32
                text: L10n.t("manual.aiData.s5Body")
            }
        }
    }
}
