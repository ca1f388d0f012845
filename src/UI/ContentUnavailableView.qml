import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// Stands where there is nothing to show, and says why.
Column {
    id: view

    property string symbol
    property string title

    spacing: 2 * Theme.spacing

    Icon {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 48
        height: 48
        name: view.symbol
        color: Theme.decoration
    }
    Label {
        text: view.title
        font: Theme.title2
        Accessible.role: Accessible.Heading
    }
}
