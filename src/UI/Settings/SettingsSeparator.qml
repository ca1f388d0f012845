import QtQuick
import QtQuick.Layouts
import Brivanta.Style

/// Between two rows of a SettingsGroup.
Rectangle {
    Layout.fillWidth: true
    Layout.leftMargin: 14
    implicitHeight: 1
    color: Theme.separator
}
