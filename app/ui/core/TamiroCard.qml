import QtQuick
import Tamiro.Core
import Tamiro.Theme

Rectangle {
    color: Theme.cardBackground
    radius: Theme.cardRadius
}
