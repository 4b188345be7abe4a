import Tamiro.Core
import Tamiro.Routing

// A settings row that opens a page: `SettingsLink { location: "/settings/basics"; title: …; icon.name: … }`.
// It is there as soon as the route table has the page.
SettingsRow {
    required property string location
    readonly property bool leadsSomewhere: Navigator.router.knows(location)

    visible: leadsSomewhere
    onClicked: Navigator.push(location)
}
