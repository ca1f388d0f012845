import QtQuick
import Brivanta.Style

/// Says what has just happened. Screen readers read it out as soon as it appears, and again when it changes.
Text {
    id: announcement

    /// False for what just stands there
    property bool isNews: true
    /// What was last read out. What only comes into sight again with its page is no news.
    property string told

    function tell() {
        if (!isNews || !visible || text === told) return
        told = text
        ScreenReader.say(text)
    }

    color: Theme.text
    font: Theme.body
    textFormat: Text.PlainText
    Accessible.role: Accessible.StaticText
    Accessible.name: text
    Accessible.ignored: !text
    // A page that is being made shows all its parts for a moment, and some texts change in several steps.
    onTextChanged: {
        told = ""
        Qt.callLater(tell)
    }
    onVisibleChanged: {
        if (!visible && parent?.parent?.visible) told = ""
        Qt.callLater(tell)
    }
}
