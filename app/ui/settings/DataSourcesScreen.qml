import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Settings
import Tamiro.Theme

// Whose data the program works with. Each source is one DataSource.
SettingsPage {
    id: screen

    readonly property url shareAlike: "https://creativecommons.org/licenses/by-sa/4.0/"
    readonly property bool offersKoreanVoices: libraries.state && korean.notifier.isOffered()

    title: L10n.t("settings.dataSources")
    spacing: 24

    VoiceLibraries { id: libraries }
    KoreanPack { id: korean }

    TamiroParagraph {
        width: parent.width
        visible: screen.offersKoreanVoices // the text speaks of them
        text: L10n.t("settings.dataSourcesIntro")
        style: Theme.bodySmall
        color: Theme.mutedText
    }
    DataSource {
        objectName: "data-source-jmdict"
        title: L10n.t("settings.dataSourceDictTitle")
        description: L10n.t("settings.dataSourceDictBody")
        address: "https://www.edrdg.org/jmdict/edict.html"
        license: "CC BY-SA 4.0"
        licenseAddress: screen.shareAlike
    }
    DataSource {
        objectName: "data-source-kanjidic"
        title: L10n.t("settings.dataSourceKanjiTitle")
        description: L10n.t("settings.dataSourceKanjiBody")
        address: "https://www.edrdg.org/wiki/index.php/KANJIDIC_Project"
        license: "CC BY-SA 4.0"
        licenseAddress: screen.shareAlike
    }
    Rectangle {
        objectName: "data-source-edrdg-notice"
        width: parent.width
        height: notice.height + 32
        radius: Theme.controlRadius
        color: Theme.raisedFill

        Column {
            id: notice
            x: 16
            y: 16
            width: parent.width - 32
            spacing: 8

            TamiroParagraph {
                width: parent.width
                text: L10n.t("settings.dataSourceEdrdgNotice")
                style: Theme.bodySmall
            }
            FooterLink {
                text: "EDRDG licence"
                address: "https://www.edrdg.org/edrdg/licence.html"
            }
        }
    }
    TamiroParagraph {
        width: parent.width
        text: L10n.t("settings.dataSourceDerivative")
        style: Theme.labelSmall
        color: Theme.mutedText
    }
    DataSource {
        objectName: "data-source-supertonic"
        visible: screen.offersKoreanVoices
        title: L10n.t("settings.dataSourceKoreanTitle")
        description: L10n.t("settings.dataSourceKoreanBody")
        address: "https://huggingface.co/Supertone"
        license: "OpenRAIL-M"
        licenseAddress: "https://huggingface.co/blog/open_rail"
    }
    DataSource {
        objectName: "data-source-huggingface"
        visible: screen.offersKoreanVoices
        title: L10n.t("settings.dataSourceHuggingFaceTitle")
        description: L10n.t("settings.koreanPackDisclosure")
        address: "https://huggingface.co/privacy"
    }
}
