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
    // They notice only what was not there before. A page that is being made shows all its parts for a moment.
    onTextChanged: {
        voice.visible = false
        Qt.callLater(announce)
    }

    function announce() {
        voice.visible = text
    }

    Item {
        id: voice

        anchors.fill: parent
        visible: false
        Accessible.role: announcement.isNews ? Accessible.Notification : Accessible.StaticText
        Accessible.name: announcement.text
    }
}
