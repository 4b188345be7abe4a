import QtQuick
import Tamiro.Assistant
import Tamiro.Core
import Tamiro.L10n

FocusScope {
    TamiroHeader {
        width: parent.width
        title: L10n.t("assistant.title")
    }
}
