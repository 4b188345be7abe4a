import QtQuick
import Tamiro.Core
import Tamiro.L10n
import Tamiro.Routing
import Tamiro.Wordbooks

FocusScope {
    id: screen
    focus: true

    function leave() { unsaved.leave(() => Navigator.pop()) }
    function create(values) {
        creation.notifier.submit(values.description, values.name, values.shared, values.tags).then(screen, () => Navigator.pop(true));
    }

    WordbookCreation { id: creation }
    UnsavedChanges { id: unsaved; dirty: form.changed }

    TamiroHeader {
        id: header
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(parent.width, 720)
        title: L10n.t("wordbooks.create")
        back: () => screen.leave()
    }
    WordbookForm {
        id: form
        anchors { top: header.bottom; left: parent.left; right: parent.right; bottom: parent.bottom }
        focus: true
        label: header.title
        submitLabel: L10n.t("common.save")
        saving: creation.state.loading
        bodyEnabled: !saving // a wordbook that is being created cannot be changed yet
        onSubmitted: values => screen.create(values)
    }
}
