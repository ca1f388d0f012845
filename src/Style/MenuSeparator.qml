import QtQuick
import QtQuick.Templates as T

T.MenuSeparator {
    implicitHeight: 9
    verticalPadding: 4
    horizontalPadding: 10

    contentItem: Rectangle {
        color: Theme.separator
    }
}
