import QtQuick
import Brivanta.Style

/// Says what has just happened. Screen readers read it out as soon as it appears, and again when it changes.
Text {
    id: announcement

    /// False for what just stands there
    property bool isNews: true
    /// While it is true, something is being done of which the text will tell. The answer may be the same as last time.
    property bool isAwaited: false
    /// What was last read out. What only comes into sight again with its page is no news.
    property string told

    function tell() {
        if (!isNews || isAwaited || !visible || text === told) return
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
    onIsAwaitedChanged: {
        told = ""
        Qt.callLater(tell)
    }
    onVisibleChanged: {
        if (!visible && parent?.parent?.visible) told = ""
        Qt.callLater(tell)
    }
}
