import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// Stands where there is nothing to show, and says why.
Column {
    id: view

    property string symbol
    property string title
    property string description

    spacing: 2 * Theme.spacing

    Icon {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 48
        height: 48
        name: view.symbol
        color: Theme.decoration
    }
    Heading {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: view.title
        font: Theme.title2
        wrapMode: Text.Wrap
    }
    Label {
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        text: view.description
        color: Theme.secondaryText
        wrapMode: Text.Wrap
        visible: text
    }
}
