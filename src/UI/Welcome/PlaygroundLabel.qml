import QtQuick
import Brivanta.Style

/// A text of the font playground that is not the one tried out.
Label {
    property int size: 13
    property bool isSecondary: false

    color: isSecondary ? "#5d6b70" : Qt.rgba(0.12, 0.2, 0.23, 1)
    font.family: Theme.body.family
    font.pixelSize: size
}
