import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Theme
import Tamiro.Words

SheetContent {
    id: sheet

    property string scope
    property var activeCount
    property var masteredCount
    readonly property var counted: counts.item?.state.value

    title: L10n.t("words.scopeSwitch")

    Loader {
        id: counts
        active: sheet.activeCount === undefined && sheet.masteredCount === undefined
        visible: false
        sourceComponent: WordCounts {}
    }

    component ScopeRow: PickerSheetRow {
        id: row
        property string scope
        property var count

        selected: scope === sheet.scope
        focus: selected
        Accessible.description: count ?? ""
        onClicked: Overlays.close(scope)

        TamiroText {
            text: row.count ?? "–"
            style: Theme.tabular(Theme.bodyMedium)
            color: row.isFilled ? Theme.onPrimary : Theme.mutedText
        }
    }
    ScopeRow {
        objectName: "word-scope-sheet-active"
        scope: "active"
        icon.name: "list-details"
        text: L10n.t("words.scopeActive")
        count: sheet.activeCount ?? sheet.counted?.active
    }
    ScopeRow {
        objectName: "word-scope-sheet-mastered"
        scope: "mastered"
        icon.name: "circle-check"
        text: L10n.t("words.scopeMastered")
        count: sheet.masteredCount ?? sheet.counted?.mastered
    }
}
