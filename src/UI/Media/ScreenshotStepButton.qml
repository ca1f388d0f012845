import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// Goes to the next screenshot in the viewer, or to the last one. The keyboard does that with the arrow keys.
Button {
    id: button

    width: 44
    height: 44
    takesEachClick: true
    focusPolicy: Qt.NoFocus
    icon.width: 20
    icon.height: 20

    background: RoundSurface {
        isHovered: button.hovered
    }
}
