import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style

/// One way to hand a work bundle over: a picture, the default child, and what happens.
Button {
    id: button

    default property alias picture: place.data

    // At first the place has no width, and who has none gets none there
    width: parent?.width > 0 ? Math.min(implicitWidth, parent.width) : implicitWidth
    highlighted: true
    font: Theme.headline

    contentItem: RowLayout {
        spacing: 9

        Item {
            id: place

            implicitWidth: 28
            implicitHeight: 28
        }
        Label {
            Layout.fillWidth: true
            text: button.text
            font: button.font
            color: button.foreground
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
            Accessible.ignored: true
        }
    }
}
