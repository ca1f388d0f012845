pragma Singleton

import QtQuick

/// The colours of the whiteboard, which is light on every desktop.
QtObject {
    readonly property color inkBlue: Qt.rgba(0.08, 0.18, 0.29, 1)
    readonly property color markerBlue: Qt.rgba(0.08, 0.36, 0.72, 1)
    readonly property color readyGreen: Qt.rgba(0.06, 0.48, 0.24, 1)
    readonly property color orange: "#a85400"

    /// For what is smaller than a heading; `strength` from 0 to 1
    function ink(strength: real): color {
        return Qt.rgba(0, 0, 0, strength)
    }
}
