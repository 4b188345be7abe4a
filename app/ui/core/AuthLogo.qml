import QtQuick
import Tamiro.Theme

// The wordmark: `AuthLogo { width: 260 }`.
Image {
    property bool dark: Theme.dark

    width: 260
    height: width * 0.244140625
    source: dark ? "qrc:/images/tamiro_wordmark_dark.svg" : "qrc:/images/tamiro_wordmark.svg"
    sourceSize: Qt.size(width, height)
    fillMode: Image.PreserveAspectFit
    Accessible.role: Accessible.Graphic
    Accessible.name: "Tamiro"
}
