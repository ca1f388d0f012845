import QtQuick
import QtQml.Models
import Brivanta.Style
import Brivanta.UI

/// One panel on each display, also on those that are connected meanwhile.
Instantiator {
    id: panels

    required property int remaining

    model: Qt.application.screens
    delegate: Window {
        id: panel

        required property var modelData
        readonly property int remaining: panels.remaining

        screen: modelData
        x: modelData.virtualX
        y: modelData.virtualY
        width: modelData.width
        height: modelData.height
        // No window manager: it would give the panel the keyboard, or put it beside the desktop's own bars.
        flags: Qt.FramelessWindowHint | Qt.BypassWindowManagerHint | Qt.WindowDoesNotAcceptFocus
        color: film.color
        visible: true
        onRemainingChanged: raise()

        RecordingCountdownView {
            id: film

            anchors.fill: parent
            remaining: panel.remaining
            reduceMotion: DesktopAppearance.reducesMotion
        }
    }
}
