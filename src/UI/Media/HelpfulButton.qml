import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// A button that tells what it is for, and why it can't be used: a disabled one does not notice the pointer by itself.
Item {
    id: place

    property alias text: button.text
    property alias symbol: button.icon.name
    property alias highlighted: button.highlighted
    property alias tint: button.tint
    property alias isUsable: button.enabled
    property alias isBusy: button.isBusy
    property string help
    /// What a screen reader calls it
    property string name: text

    signal clicked

    implicitWidth: button.implicitWidth
    implicitHeight: button.implicitHeight

    Button {
        id: button

        Accessible.name: ScreenReader.nameOf(place.name, enabled)
        Accessible.description: place.help
        onClicked: place.clicked()
    }
    HoverHandler {
        id: pointer
    }
    ToolTip {
        text: place.help
        visible: (pointer.hovered || button.visualFocus && UserHands.areStepping) && text
        delay: Theme.toolTipDelay
    }
}
