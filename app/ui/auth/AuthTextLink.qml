import QtQuick
import Tamiro.Core
import Tamiro.Theme

// An underlined link that stands by itself and is easy to hit.
TextLink {
    implicitHeight: 44
    underline: true
    color: enabled ? Theme.accent : Theme.mutedText
}
