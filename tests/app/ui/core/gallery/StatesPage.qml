import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme

GalleryPage {
    component Box: Rectangle {
        width: 300
        height: 220
        color: "transparent"
        border.color: Theme.outline
    }

    GalleryPiece {
        title: "AsyncView"
        Box { AsyncView { anchors.fill: parent; value: ({ loading: true }) } }
        Box { AsyncView { anchors.fill: parent; value: ({ loading: true }); loadingLabel: L10n.t("common.saving") } }
        Box { AsyncView { anchors.fill: parent; value: ({ hasFailure: true }); retry: () => {} } }
        Box { AsyncView { anchors.fill: parent; value: ({ hasValue: true, value: "日本" }); TamiroText { text: "日本" } } }
        Box {
            AsyncView {
                anchors.fill: parent
                value: ({ hasValue: true, value: [] })
                isEmpty: list => list.length === 0
                empty: TamiroEmptyState {
                    icon: "notebook"
                    title: L10n.t("common.unsavedChangesTitle")
                    message: L10n.t("manual.aiData.s5Body")
                }
            }
        }
        Box { SkeletonList { anchors.fill: parent; anchors.margins: 1; itemHeight: 56; count: 10 } }
    }
    GalleryPiece {
        title: "Wordmark"
        TamiroLogo {}
        TamiroLogo { width: 152 }
        Image { source: "qrc:/images/tamiro_icon.png"; sourceSize: Qt.size(64, 64) }
        Image { source: "qrc:/images/tamiro_icon.png"; sourceSize: Qt.size(32, 32) }
    }
    GalleryPiece {
        title: "Avatar"
        TamiroAvatar { nickname: "tamiro" }
        TamiroAvatar { nickname: "한글"; size: 88; badge: CheckMark { checked: true } }
        TamiroAvatar { nickname: "👨‍👩‍👧x" }
    }
    GalleryPiece {
        title: "Forms"
        FormTextField { width: 300; label: L10n.t("auth.email"); hint: "name@example.com" }
        FormTextField { width: 300; label: L10n.t("auth.password"); text: "secret"; obscure: true; revealToggle: true; message: L10n.t("common.unsavedChangesDescription") }
        FormTextField { width: 300; label: L10n.t("auth.password"); text: "secret"; message: L10n.t("common.unsavedChangesDescription"); messageIsError: true }
        CheckboxRow { width: 300; label: L10n.t("common.unsavedChangesDescription") }
        CheckboxRow { width: 300; label: L10n.t("common.unsavedChangesDescription"); marked: true }
        CheckboxRow { width: 300; label: L10n.t("manual.aiData.s5Body"); partial: true }
    }
    GalleryPiece {
        title: "Shadows"
        Repeater {
            model: [TamiroShadow.Floating, TamiroShadow.Nav]
            Item {
                width: 180
                height: 110
                TamiroShadow { anchors.fill: card; radius: card.radius; kind: modelData }
                TamiroCard { id: card; x: 20; y: 20; width: 140; height: 70 }
            }
        }
    }
}
