import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The main window.
ApplicationWindow {
    id: window

    required property AppModel model

    title: AppText.bilingual("工作包", "Work Bundles") + " — " + model.personaName
    width: 1280
    height: 760
    minimumWidth: 1080
    minimumHeight: 640

    Shortcut {
        sequences: ["Ctrl+W", "Ctrl+Q"]
        onActivated: window.close()
    }
    WorkbenchView {
        anchors.fill: parent
    }
}
