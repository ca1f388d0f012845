import QtQuick
import Brivanta.UI

/// Moves the window by whatever lies here.
MouseArea {
    required property WelcomeTourWindow window

    onPressed: window.beginDrag()
    onPositionChanged: if (pressed) window.continueDrag()
}
