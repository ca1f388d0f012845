import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// A short message in front of the window, with its buttons below: the default children.
Popup {
    id: question

    property string title
    property string message
    default property alias buttons: buttonRow.data

    name: title
    modal: true
    focus: true
    closePolicy: Popup.CloseOnEscape
    // In front of the sheets, which stay open behind it
    z: 1

    contentItem: ColumnLayout {
        spacing: 10

        Label {
            Layout.preferredWidth: 360
            text: question.title
            font: Theme.headline
            wrapMode: Text.Wrap
            Accessible.role: Accessible.Heading
        }
        Label {
            Layout.preferredWidth: 360
            text: question.message
            wrapMode: Text.Wrap
            visible: text
        }
        RowLayout {
            id: buttonRow

            Layout.alignment: Qt.AlignRight
            Layout.topMargin: 10
            spacing: Theme.spacing
        }
    }
}
