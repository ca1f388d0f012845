import QtQuick
import QtQuick.Layouts
import Brivanta.Style

/// Something that the user should know or do, on a ground of its colour. The default children stand below the message.
Rectangle {
    id: card

    property color tint: Theme.accent
    property string symbol
    property string title
    property string message
    default property alias content: texts.data

    implicitHeight: row.implicitHeight + 30
    radius: 13
    color: Qt.alpha(tint, 0.08)
    border.color: Qt.alpha(tint, 0.24)
    Accessible.role: Accessible.Grouping
    Accessible.name: title

    RowLayout {
        id: row

        x: 15
        y: 15
        width: parent.width - 30
        spacing: 12

        Icon {
            Layout.alignment: Qt.AlignTop
            Layout.topMargin: 1
            implicitWidth: 18
            implicitHeight: 18
            name: card.symbol
            color: card.tint
        }
        ColumnLayout {
            id: texts

            spacing: 4

            Heading {
                Layout.fillWidth: true
                text: card.title
                wrapMode: Text.Wrap
            }
            Label {
                Layout.fillWidth: true
                text: card.message
                font: Theme.callout
                color: Theme.secondaryText
                lineHeight: 1.1
                wrapMode: Text.Wrap
                visible: text
            }
        }
    }
}
