import QtQuick
import Tamiro.Core
import Tamiro.Guide
import Tamiro.Shell
import Tamiro.Theme

// What a tour shows, over a state and a router of its own.
Rectangle {
    color: Theme.surface

    RouterView { anchors.fill: parent }
    OverlayHost { anchors.fill: parent }
}
