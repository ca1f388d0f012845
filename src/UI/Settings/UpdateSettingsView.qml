import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI
import Brivanta.Update

/// The installed version, and whether there is a newer one.
SettingsGroup {
    id: view

    required property AppModel model
    readonly property UpdateService updates: model.updateService

    RowLayout {
        Layout.margins: 14

        Label {
            Layout.fillWidth: true
            text: AppText.bilingual("当前版本", "Current Version")
        }
        Label {
            text: view.updates.installedVersion
            color: Theme.secondaryText
        }
    }
    SettingsSeparator {
        visible: available.visible
    }
    RowLayout {
        id: available

        Layout.margins: 14
        visible: view.updates.availableUpdateDescription

        Label {
            Layout.fillWidth: true
            text: view.updates.availableUpdateDescription
            wrapMode: Text.Wrap
        }
        Button {
            text: AppText.bilingual("查看更新", "View Update")
            onClicked: view.updates.showAvailableUpdate()
        }
    }
    SettingsSeparator {}
    RowLayout {
        Layout.margins: 14
        spacing: 14

        ColumnLayout {
            spacing: 3

            Repeater {
                // Why nothing can be installed now, and what came of the last check
                model: [view.updates.configurationMessage, view.updates.safetyMessage, view.updates.checkMessage]

                Label {
                    required property string modelData

                    Layout.fillWidth: true
                    text: modelData
                    font: Theme.callout
                    color: Theme.secondaryText
                    wrapMode: Text.Wrap
                    visible: text
                }
            }
        }
        BusyIndicator {
            implicitWidth: 16
            implicitHeight: 16
            visible: view.updates.isCheckingFeed
        }
        Button {
            text: AppText.bilingual("检查更新…", "Check for Updates…")
            icon.name: "arrow.clockwise"
            enabled: view.updates.canCheckForUpdates && !view.updates.isCheckingFeed
            ToolTip.text: AppText.bilingual("检查可用的岚序更新。", "Check for available Pemble updates.")
            onClicked: view.updates.checkForUpdates()
        }
    }
}
