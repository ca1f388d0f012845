import QtQuick
import QtQuick.Templates as T

/// Shows its text as it is, like Label, after `Theme.toolTipDelay`. What lies behind it can be clicked. The
/// keyboard brings one only while `UserHands.areStepping`: where it comes back by itself, nobody has asked for it.
T.ToolTip {
    id: tip

    onAboutToShow: contentItem.parent.containmentMask = nothing

    x: parent ? (parent.width - implicitWidth) / 2 : 0
    y: -implicitHeight - 4
    implicitWidth: implicitContentWidth + 2 * padding
    implicitHeight: implicitContentHeight + 2 * padding
    margins: 4
    padding: 8

    contentItem: Label {
        text: tip.text
        font: Theme.caption
        wrapMode: Text.Wrap
        maximumLineCount: 8
        elide: Text.ElideRight

        // In its place, the mouse finds no more of the tooltip than this.
        Item {
            id: nothing
        }
    }
    background: Rectangle {
        radius: Theme.radius
        color: Theme.control
        border.color: Theme.separator
    }
}
