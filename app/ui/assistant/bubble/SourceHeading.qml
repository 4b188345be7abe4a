import QtQuick
import Tamiro.Core
import Tamiro.Theme

TamiroText {
    style: Theme.weighted(Theme.labelLarge, 600)
    color: Theme.mutedText
    Accessible.role: Accessible.Heading
}
