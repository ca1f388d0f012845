import QtQuick
import Brivanta.Style

/// Says what has just happened. Screen readers read it out as soon as it appears, and again when it changes.
Text {
    id: announcement

    /// False for what just stands there
    property bool isNews: true
    /// While it is true, something is being done of which the text will tell. The answer may be the same as last time.
    property bool isAwaited: false
    /// It comes of what the user types, and each further key would silence it: it waits until they pause or go on.
    property bool followsTyping: false
    readonly property bool isTimely: !followsTyping || !UserHands.areBusy
    /// What is read out after the text, for those who don't see what stands around it
    property string hint
    /// What was last read out. What only comes into sight again with its page is no news.
    property string told

    function tell() {
        if (!isNews || isAwaited || !isTimely || !visible || text === told) return
        told = text
        ScreenReader.say(hint ? ScreenReader.sentences([text, hint]) : text)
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
    onIsTimelyChanged: Qt.callLater(tell)
    onVisibleChanged: {
        if (!visible && parent?.parent?.visible) told = ""
        Qt.callLater(tell)
    }
}
