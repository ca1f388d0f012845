import QtQuick
import Brivanta.Style

/// What a round button over a picture stands on.
Rectangle {
    property bool isHovered: false

    radius: width / 2
    color: isHovered ? Theme.control : Qt.alpha(Theme.control, 0.85)
    border.color: Theme.separator
}
