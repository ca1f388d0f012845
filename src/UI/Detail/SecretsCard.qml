import QtQuick
import Brivanta.Style

/// Says before a task is handed over that an agent would read something secret. There from the beginning, or never.
TintedCard {
    id: card

    required property var notice
    /// The user has heard it on the page of the last version
    property bool isKnown: false

    function tell() {
        if (!isKnown) ScreenReader.say(ScreenReader.sentences([title, message]))
    }

    tint: Theme.accent
    symbol: "key.fill"
    title: notice.title
    message: notice.message
    visible: title
    Component.onCompleted: Qt.callLater(tell)
}
