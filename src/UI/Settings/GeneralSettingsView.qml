import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// How a recording is started, and how the application.
ColumnLayout {
    id: view

    required property AppModel model

    spacing: 20
    Component.onCompleted: model.launchAtLogin.refresh()

    ShortcutSettings {
        shortcut: view.model.shortcut
    }
    SettingsGroup {
        title: AppText.bilingual("启动", "Startup")

        RowLayout {
            Layout.margins: 14
            spacing: 14

            Label {
                Layout.fillWidth: true
                text: launch.text
            }
            Switch {
                id: launch

                text: AppText.bilingual("登录时打开岚序", "Open Pemble at Login")
                checked: view.model.launchAtLogin.isEnabled
                onToggled: view.model.launchAtLogin.setLaunchAtLogin(checked)

                // A click ends that binding.
                Connections {
                    target: view.model.launchAtLogin
                    function onChanged() {
                        launch.checked = view.model.launchAtLogin.isEnabled
                    }
                }
            }
        }
    }
}
