import QtQuick
import QtQuick.Templates as T

T.MenuBarItem {
    id: item

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    horizontalPadding: 9
    verticalPadding: 4
    Accessible.name: text
    Accessible.onPressAction: if (enabled) clicked()

    contentItem: Label {
        text: item.text
        font: Theme.callout
        Accessible.ignored: true
    }
    background: Rectangle {
        radius: Theme.radius - 3
        color: Theme.fill
        visible: item.highlighted || item.hovered
    }
}
