import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The key that does the same as the control it stands in.
TamiroText {
    style: Theme.tabular(Theme.weighted(Theme.labelLarge, 600))
    color: Theme.mutedText
    Accessible.ignored: true
}
