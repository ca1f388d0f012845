import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// A short message in front of the window, with its buttons below: the default children. Each time it opens, the
/// keyboard is on the button that has `focus` there.
Popup {
    id: question

    property string title
    property string message
    /// What it is about, for example the names of tasks
    property string details
    default property alias buttons: buttonRow.data

    // The next message takes the place of one that was read.
    onMessageChanged: if (message && isInFront && isWanted && !isCalled) UserHands.dropKeysInFlight()
    Component.onCompleted: beginning = Array.from(buttonRow.children).find(button => button.focus) ?? null

    name: details ? title + " " + details : title
    modal: true
    focus: true
    closePolicy: Popup.CloseOnEscape

    contentItem: ColumnLayout {
        spacing: 10

        Heading {
            Layout.preferredWidth: 360
            text: question.title
            wrapMode: Text.Wrap
        }
        Label {
            Layout.preferredWidth: 360
            text: question.details
            font: Theme.headline
            wrapMode: Text.Wrap
            visible: text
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
