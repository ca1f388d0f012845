import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

/// `icon.name` takes a symbol of Icon. The text is shown as it is, also with a "&" in it.
T.MenuItem {
    id: item

    property color color: Theme.text
    /// By which it works while the menu is closed
    property string keys: action?.shortcut ?? ""

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    horizontalPadding: 10
    verticalPadding: 6
    spacing: 10
    opacity: enabled ? 1 : 0.45
    icon.width: 14
    icon.height: 14
    Accessible.name: ScreenReader.nameOf(text, enabled)
    Accessible.description: keys
    Accessible.onPressAction: {
        if (!enabled) return
        if (action) action.trigger(item)
        clicked()  // closes the menu
    }

    contentItem: Item {
        implicitWidth: row.implicitWidth + (item.keys ? 24 + keysLabel.implicitWidth : 0)
        implicitHeight: row.implicitHeight

        Row {
            id: row

            spacing: item.spacing

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                width: item.icon.width
                height: item.icon.height
                name: item.icon.name
                color: item.color
                visible: name
            }
            Label {
                text: item.text
                color: item.color
                Accessible.ignored: true
            }
        }
        Label {
            id: keysLabel

            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            text: item.keys
            color: Theme.secondaryText
            font: Theme.caption
            Accessible.ignored: true
        }
    }
    background: Rectangle {
        radius: Theme.radius - 3
        color: Theme.fill
        visible: item.highlighted
    }
}
