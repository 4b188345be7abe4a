import QtQuick
import Tamiro.Core
import Tamiro.Theme

// The name of a group of rows.
TamiroText {
    style: Theme.labelMedium
    color: Theme.mutedText
    Accessible.role: Accessible.Heading
}
