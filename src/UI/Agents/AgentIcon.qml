import QtQuick
import Brivanta.Style

/// The picture of an agent's application, or a symbol in its place.
Item {
    id: view

    property alias icon: picture.name
    property alias color: symbol.color

    implicitWidth: 28
    implicitHeight: 28

    ApplicationIcon {
        id: picture

        anchors.fill: parent
    }
    Icon {
        id: symbol

        anchors.fill: parent
        anchors.margins: 3
        name: "app.fill"
        color: Theme.accent
        visible: !picture.exists
    }
}
