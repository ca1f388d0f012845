import QtQuick
import QtQuick.Templates as T

/// Shows its text as it is, like Label, after `Theme.toolTipDelay`.
T.ToolTip {
    id: tip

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
    }
    background: Rectangle {
        radius: Theme.radius
        color: Theme.control
        border.color: Theme.separator
    }
}
