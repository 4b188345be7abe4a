import QtQuick
import Tamiro.Core
import Tamiro.Theme

TamiroText {
    topPadding: 4
    style: Theme.weighted(Theme.labelLarge, 600)
    color: Theme.mutedText
    Accessible.role: Accessible.Heading
}
