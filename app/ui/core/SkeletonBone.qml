import QtQuick
import Tamiro.Theme

Rectangle {
    color: Theme.raisedFill
}
