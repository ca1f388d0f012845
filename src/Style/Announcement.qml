import QtQuick

/// Says what has just happened. Screen readers read it out as soon as it appears, and again when it changes.
Text {
    id: announcement

    /// False for what just stands there
    property bool isNews: true

    color: Theme.text
    font: Theme.body
    textFormat: Text.PlainText
    Accessible.ignored: true
    // They notice only what was not there before.
    onTextChanged: {
        voice.visible = false
        voice.visible = text
    }

    Item {
        id: voice

        anchors.fill: parent
        Accessible.role: announcement.isNews ? Accessible.Notification : Accessible.StaticText
        Accessible.name: announcement.text
    }
}
