import QtQuick
import Brivanta.UI

/// Written on the whiteboard by hand.
Text {
    property real size
    property bool isBold: false
    /// The font for a size and a weight
    property var handwriting: AppTypography.welcomeBoardFont

    font: handwriting(size, isBold)
    color: isBold ? WelcomeBoardPalette.inkBlue : WelcomeBoardPalette.ink(0.72)
    textFormat: Text.PlainText
}
