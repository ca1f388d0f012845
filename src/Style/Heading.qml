import QtQuick

/// The title of what follows. Screen readers go from one to the next; a Label can't be one for them.
Text {
    color: Theme.text
    font: Theme.headline
    textFormat: Text.PlainText
    Accessible.role: Accessible.Heading
    Accessible.name: text
}
