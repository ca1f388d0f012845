import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// Settings that belong together: the default children, one below the other on a card, with a heading above it and a
/// note below.
ColumnLayout {
    id: group

    property string title
    property string note
    default property alias rows: rows.data

    spacing: Theme.spacing

    Heading {
        Layout.leftMargin: 14
        text: group.title
        visible: text
    }
    Rectangle {
        Layout.fillWidth: true
        implicitHeight: rows.implicitHeight
        radius: 12
        color: Theme.sidebar

        ColumnLayout {
            id: rows

            width: parent.width
            spacing: 0
        }
    }
    Label {
        Layout.fillWidth: true
        Layout.leftMargin: 14
        Layout.rightMargin: 14
        text: group.note
        font: Theme.caption
        color: Theme.secondaryText
        lineHeight: 1.15
        wrapMode: Text.Wrap
        visible: text
    }
}
