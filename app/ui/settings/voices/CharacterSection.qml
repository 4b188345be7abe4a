import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings
import Tamiro.Theme

// The pack with the characters that read Japanese.
Column {
    id: section

    required property var settings // a ReadAloudSettings

    width: parent.width
    spacing: 8

    VoicevoxPack { id: pack }

    SectionOverline { text: L10n.t("settings.voiceCharacters") }
    VoicePackTile {
        TourAnchor.name: "read-aloud.character"
        pack: pack
        keyPrefix: "read-aloud-pack"
        description: L10n.t("settings.voiceCharactersDesc", Voices.sizes)
        size: Voices.sizes.download
        deleteTitle: L10n.t("settings.voiceDeleteTitle")
    }
    Column {
        width: parent.width

        Repeater {
            model: Voices.characters

            VoicePreviewRow {
                id: row
                required property var modelData

                name: modelData.name
                title: Voices.characterName(modelData.styleId, L10n.language)
                subtitle: modelData.displayName === title ? "" : modelData.displayName
                isInstalled: section.settings.state.hasCharacters
                preview: () => section.settings.notifier.preview(modelData.styleId)
                trailing: TamiroButton {
                    objectName: "read-aloud-link-" + row.modelData.name
                    visible: row.modelData.page
                    kind: TamiroButton.GhostCompact
                    icon.name: "external-link"
                    ink: Theme.mutedText
                    text: row.modelData.displayName
                    onClicked: Qt.openUrlExternally(row.modelData.page)
                }
            }
        }
    }
}
