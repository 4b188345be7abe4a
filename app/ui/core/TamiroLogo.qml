import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The wordmark: `TamiroLogo { width: 260 }`.
SvgPicture {
    property bool dark: Theme.dark

    width: 260
    height: width * 0.244140625
    source: dark ? ":/images/tamiro_wordmark_dark.svg" : ":/images/tamiro_wordmark.svg"
    Accessible.role: Accessible.Graphic
    Accessible.name: "Tamiro"
}
