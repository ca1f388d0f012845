import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// A line that says how something stands.
RowLayout {
    id: message

    property string symbol
    property string text
    property color color: Theme.secondaryText
    property alias isNews: line.isNews
    property alias followsTyping: line.followsTyping
    property alias hint: line.hint
    property alias maximumLineCount: line.maximumLineCount

    spacing: Theme.spacing
    visible: text

    Icon {
        Layout.alignment: Qt.AlignTop
        Layout.topMargin: 1
        name: message.symbol
        color: message.color
        visible: name
    }
    Announcement {
        id: line

        Layout.fillWidth: true
        text: message.text
        font: Theme.callout
        color: message.color
        wrapMode: Text.Wrap
        maximumLineCount: 4
        elide: Text.ElideRight

        HoverHandler {
            id: pointer
        }
        ToolTip.visible: pointer.hovered && line.truncated
        ToolTip.delay: Theme.toolTipDelay
        ToolTip.text: line.text
    }
}
