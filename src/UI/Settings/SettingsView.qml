import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The page of the selected section of the settings.
Rectangle {
    id: view

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation

    color: Theme.background
    Component.onCompleted: model.permissions.refresh()

    Flickable {
        id: scroller

        anchors.fill: parent
        contentHeight: Math.max(height, page.y + page.height + 28)
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        ScrollBar.vertical: ScrollBar {}

        // A click beside the controls ends what they were doing.
        TapHandler {
            onTapped: view.forceActiveFocus()
        }

        Column {
            id: page

            x: 28
            y: 24
            width: Math.min(parent.width - 2 * x, 640)
            spacing: 20

            Label {
                text: view.navigation.title(view.navigation.settingsSection)
                font: Theme.largeTitle
                Accessible.role: Accessible.Heading
            }
            Loader {
                readonly property bool hasOwnList: view.navigation.settingsSection === OrvelWorkbenchNavigation.Trash

                width: parent.width
                height: hasOwnList ? scroller.height - page.y - y - 28 : implicitHeight
                sourceComponent: {
                    switch (view.navigation.settingsSection) {
                    case OrvelWorkbenchNavigation.General: return general
                    case OrvelWorkbenchNavigation.Agent: return agents
                    case OrvelWorkbenchNavigation.Trash: return trash
                    default: return permissions
                    }
                }
            }
        }
    }
    Component {
        id: permissions

        PermissionsSettingsView {
            permissions: view.model.permissions
        }
    }
    Component {
        id: general

        GeneralSettingsView {
            shortcut: view.model.shortcut
        }
    }
    Component {
        id: agents

        DesktopAgentsView {
            agents: view.model.agents
        }
    }
    Component {
        id: trash

        RecoverySettingsView {
            model: view.model
            navigation: view.navigation
        }
    }
}
