import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings

// The pack with the voices that read Korean.
Column {
    id: section

    required property var settings // a ReadAloudSettings

    function install() {
        Overlays.showTamiroConfirm({
            title: L10n.t("settings.koreanPackDownloadTitle"), message: L10n.t("settings.koreanPackDownloadNotice"),
            confirmLabel: L10n.t("settings.koreanPackDownloadConfirm"),
            confirmKey: "read-aloud-korean-pack-install-confirm", icon: "download"
        }).then(section, confirmed => {
            if (confirmed)
                pack.notifier.install();
        });
    }

    width: parent.width
    spacing: 8

    KoreanPack { id: pack }

    SectionOverline { text: L10n.t("settings.koreanPackSection") }
    VoicePackTile {
        pack: pack
        keyPrefix: "read-aloud-korean-pack"
        description: L10n.t("settings.koreanPackDesc")
        size: "146MB"
        deleteTitle: L10n.t("settings.koreanPackDeleteTitle")
        install: section.install
    }
    Column {
        width: parent.width

        Repeater {
            model: Voices.korean

            VoicePreviewRow {
                required property string modelData

                name: "korean-" + modelData
                title: L10n.t(Voices.koreanLabel(modelData))
                isInstalled: section.settings.state.hasKoreanVoices
                preview: () => section.settings.notifier.previewKorean(modelData)
            }
        }
    }
}
