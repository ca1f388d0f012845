import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// The title of a section, and a line about it.
ColumnLayout {
    id: heading

    property string title
    property string details

    spacing: 3

    Heading {
        Layout.fillWidth: true
        text: heading.title
        wrapMode: Text.Wrap
    }
    Label {
        Layout.fillWidth: true
        text: heading.details
        font: Theme.caption
        color: Theme.secondaryText
        wrapMode: Text.Wrap
        visible: text
    }
}
