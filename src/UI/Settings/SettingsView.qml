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
    readonly property Item focusedItem: Window.activeFocusItem

    function reveal(item: Item) {
        const top = item.mapToItem(page, 0, 0).y + page.y
        const isInSight = top >= scroller.contentY && top + item.height <= scroller.contentY + scroller.height
        if (isInSight) return
        const centred = top + item.height / 2 - scroller.height / 2
        scroller.contentY = Math.max(0, Math.min(centred, scroller.contentHeight - scroller.height))
    }

    color: Theme.background
    Component.onCompleted: {
        model.permissions.refresh()
        model.agents.refresh()
    }

    Connections {
        target: view.navigation
        function onSettingsSectionChanged() {
            scroller.contentY = 0  // each page begins at its top
        }
    }
    // What the keyboard has led to is always in sight.
    onFocusedItemChanged: {
        const isOnPage = item => item === page || item && isOnPage(item.parent)
        if (!isOnPage(focusedItem) || focusedItem.focusReason === Qt.MouseFocusReason) return
        reveal(focusedItem)
    }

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
            width: Math.min(parent.width - 2 * x,
                            view.navigation.settingsSection === OrvelWorkbenchNavigation.Persona ? 824 : 640)
            spacing: 20

            Heading {
                text: view.navigation.title(view.navigation.settingsSection)
                font: Theme.largeTitle
            }
            OrvelWorkbenchPresenceView {
                width: parent.width
                model: view.model
                navigation: view.navigation
                isBanner: true
                // On a low screen the settings need the room
                largestBannerWidth: view.height < 600 ? 104 : 220
                visible: view.navigation.settingsSection !== OrvelWorkbenchNavigation.Persona
            }
            Loader {
                readonly property bool hasOwnList: view.navigation.settingsSection === OrvelWorkbenchNavigation.Trash

                width: parent.width
                height: hasOwnList ? Math.max(360, scroller.height - page.y - y - 28) : implicitHeight
                sourceComponent: {
                    switch (view.navigation.settingsSection) {
                    case OrvelWorkbenchNavigation.Persona: return persona
                    case OrvelWorkbenchNavigation.General: return general
                    case OrvelWorkbenchNavigation.Agent: return agent
                    case OrvelWorkbenchNavigation.Updates: return updates
                    case OrvelWorkbenchNavigation.Trash: return trash
                    default: return permissions
                    }
                }
            }
        }
    }
    Component {
        id: persona

        PersonaSettingsView {
            model: view.model
        }
    }
    Component {
        id: permissions

        PermissionsSettingsView {
            model: view.model
        }
    }
    Component {
        id: general

        GeneralSettingsView {
            model: view.model
        }
    }
    Component {
        id: agent

        AgentSettingsView {
            model: view.model
            navigation: view.navigation
            onAnswerShown: answer => view.reveal(answer)
        }
    }
    Component {
        id: updates

        UpdateSettingsView {
            model: view.model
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
