import QtQuick
import QtQuick.Templates as T

/// Shows its text as it is: titles and messages may come from outside.
T.Label {
    color: Theme.text
    font: Theme.body
    textFormat: Text.PlainText
}
