import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// A recording or picture in a list: `media` shows or plays it, beside that stands what it is, and the default children
/// follow at the end. What is `below` has the whole width.
Rectangle {
    id: row

    property alias media: place.data
    property string title
    property string details
    default property alias actions: line.data
    property alias below: lines.data

    Layout.fillWidth: true
    implicitHeight: lines.implicitHeight + 20
    radius: 9
    color: Theme.sidebar

    ColumnLayout {
        id: lines

        x: 10
        y: 10
        width: parent.width - 20
        spacing: 10

        RowLayout {
            id: line

            spacing: 12

            Item {
                id: place

                implicitWidth: childrenRect.width
                implicitHeight: childrenRect.height
            }
            ColumnLayout {
                spacing: 3

                Label {
                    Layout.fillWidth: true
                    text: row.title
                    elide: Text.ElideMiddle
                }
                Label {
                    Layout.fillWidth: true
                    text: row.details
                    font: Theme.caption
                    color: Theme.secondaryText
                    wrapMode: Text.Wrap
                    maximumLineCount: 4
                    elide: Text.ElideRight
                    visible: text
                }
            }
        }
    }
}
