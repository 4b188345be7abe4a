import QtQuick
import Tamiro.Assistant

// The assistant over another screen: `Overlays.showTamiroBottomSheet(component, {}, { isScrollControlled: true })` with
// `AssistantSheet { question: …; scope: … }` as the component.
FocusScope {
    property string question // for the text field
    property var scope // a ChatScope
    property bool freshConversation: false // never one that there is already

    implicitHeight: 100000 // all there is
}
