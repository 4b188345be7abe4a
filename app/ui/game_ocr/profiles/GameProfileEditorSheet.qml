import QtQuick
import Tamiro.Core
FocusScope {
    required property string profileId
}
