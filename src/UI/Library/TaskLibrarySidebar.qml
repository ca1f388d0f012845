import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The task library: the button that records a new task, all tasks, and the way to the settings.
FocusScope {
    id: sidebar

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation

    /// Whoever has named a recording comes back to what becomes of it, and not to the button that records the next one.
    readonly property bool isAwaitingName: model.activity.isAwaitingTaskName
    onIsAwaitingNameChanged: tasks.focus = true

    // Whoever has chosen a task elsewhere comes back to it.
    Connections {
        target: sidebar.model.selection
        function onChanged() { if (!sidebar.visible) tasks.focus = true }
    }
    Rectangle {
        anchors.fill: parent
        color: Theme.sidebar
    }
    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        RowLayout {
            Layout.fillWidth: true
            Layout.margins: 14
            Layout.bottomMargin: 12

            Heading {
                Layout.fillWidth: true
                text: AppText.bilingual("工作包", "Work Bundles")
                font: Theme.title2
            }
            Label {
                leftPadding: 7
                rightPadding: 7
                topPadding: 3
                bottomPadding: 3
                text: tasks.taskCount.toLocaleString(Qt.locale(), "f", 0)
                font: Theme.caption
                color: Theme.secondaryText
                visible: tasks.taskCount > 0
                background: Rectangle {
                    radius: height / 2
                    color: Theme.fill
                }
            }
        }
        StartButton {
            Layout.fillWidth: true
            Layout.leftMargin: 14
            Layout.rightMargin: 14
            Layout.bottomMargin: 12
            model: sidebar.model
            isFirstTask: tasks.taskCount === 0
        }
        RuntimeResourceProgressView {
            Layout.fillWidth: true
            Layout.leftMargin: 14
            Layout.rightMargin: 14
            Layout.bottomMargin: 12
            resources: sidebar.model.runtimeResources
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: Theme.separator
        }
        TaskLibraryList {
            id: tasks

            Layout.fillWidth: true
            Layout.fillHeight: true
            app: sidebar.model
            focus: true
        }
        OrvelWorkbenchPresenceView {
            Layout.fillWidth: true
            model: sidebar.model
            navigation: sidebar.navigation
            hasArtwork: sidebar.height >= 580  // on a low screen the tasks need the room
            visible: !sidebar.navigation.isIntroductionPresented
            onRequiredSetupRequested: sidebar.navigation.showSettings(OrvelWorkbenchNavigation.Permissions)
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: Theme.separator
        }
        Button {
            Layout.margins: 8
            Layout.leftMargin: 10
            focusPolicy: Qt.TabFocus  // as that of the button above
            icon.name: "gearshape"
            icon.width: 18
            icon.height: 18
            flat: true
            ToolTip.text: AppText.bilingual("设置", "Settings")
            Accessible.description: AppText.bilingual("在同一工作台打开设置", "Open Settings in this workbench")
            onClicked: sidebar.navigation.showSettings(sidebar.navigation.settingsSection)

            // Something that recording needs is not allowed yet
            Rectangle {
                x: parent.width - width - 3
                anchors.verticalCenter: parent.verticalCenter
                width: 9
                height: 9
                radius: width / 2
                color: Theme.orange
                border.color: Theme.sidebar
                visible: !sidebar.model.permissions.hasCorePermissions
            }
        }
    }
}
