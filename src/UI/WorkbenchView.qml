import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The task library beside the work bundle that is selected in it, or the settings in their place.
Item {
    id: workbench

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    readonly property bool isShowingSettings: navigation.route === OrvelWorkbenchNavigation.Settings

    onIsShowingSettingsChanged: if (!isShowingSettings) sidebar.focus = true

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        UnfinishedRecordingsBanner {
            Layout.fillWidth: true
            model: workbench.model
        }
        UpdateBanner {
            Layout.fillWidth: true
            updates: workbench.model.updateService
        }
        SplitView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            // It has the keyboard while the button that was pressed can't be used
            Accessible.name: ApplicationWindow.window?.title ?? ""

            Item {
                SplitView.minimumWidth: 292
                SplitView.preferredWidth: 320
                SplitView.maximumWidth: 360

                TaskLibrarySidebar {
                    id: sidebar

                    anchors.fill: parent
                    model: workbench.model
                    navigation: workbench.navigation
                    visible: !workbench.isShowingSettings
                    focus: true
                }
                Loader {
                    anchors.fill: parent
                    active: workbench.isShowingSettings
                    focus: active

                    sourceComponent: SettingsSidebar {
                        navigation: workbench.navigation
                    }
                }
            }
            Item {
                SplitView.fillWidth: true

                // Stays as it is while the settings are open
                TaskLibraryDetail {
                    anchors.fill: parent
                    model: workbench.model
                    navigation: workbench.navigation
                    visible: !workbench.isShowingSettings
                    onKeyboardLeft: sidebar.focus = true
                }
                Loader {
                    anchors.fill: parent
                    active: workbench.isShowingSettings

                    // By its address, or the window would wait at each start for all that the settings consist of.
                    Component.onCompleted: setSource("SettingsView.qml", {
                        model: workbench.model,
                        navigation: workbench.navigation
                    })
                }
            }
        }
    }
    PackagingOverlay {
        anchors.fill: parent
        model: workbench.model
    }
}
