import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

/// The main action of a place is `highlighted`, lesser ones among other things are `flat`. `icon.name` takes a symbol
/// of Icon. The text is shown as it is, also with a "&" in it. A button without one is named by its ToolTip.text. One
/// that only keeps its place has the opacity 0.
T.Button {
    id: button

    /// It removes something: it gets the keyboard from the user only, and is red unless it has another `foreground`.
    property bool isDestructive: false
    /// It is doing what it was pressed for. Until that is done it can't be pressed again, but keeps the keyboard, which
    /// one that is not `enabled` loses: a screen reader would be sent to the window and back.
    property bool isBusy: false
    /// It may be pressed quickly again and again, as one that steps. The second click of a double click on any other
    /// does nothing: it would undo what the first has done.
    property bool takesEachClick: false
    /// What a highlighted button is filled with
    property color tint: isDestructive ? Theme.red : Theme.accent
    property bool isLeading: false
    /// What it belongs to, where several have the same text: those who don't see where it stands hear this too.
    property string subject
    property color foreground: highlighted ? Theme.textOnColor : isDestructive ? Theme.red : Theme.text

    implicitWidth: implicitContentWidth + leftPadding + rightPadding
    implicitHeight: implicitContentHeight + topPadding + bottomPadding
    horizontalPadding: 12
    verticalPadding: 7
    spacing: Theme.spacing
    opacity: enabled && !isBusy ? 1 : 0.45
    icon.width: 16
    icon.height: 16

    T.ToolTip.visible: (hovered || !enabled && pointer.hovered || visualFocus && UserHands.areStepping)
                       && opacity > 0 && T.ToolTip.text && T.ToolTip.text !== text
    T.ToolTip.delay: Theme.toolTipDelay
    Accessible.name: ScreenReader.nameOf(text || T.ToolTip.text, enabled, subject)
    Accessible.onPressAction: if (enabled && !isBusy && !T.ApplicationWindow.window?.isBehindSheet(button)) clicked()
    // Once for each press: what is pressed may vanish, and its neighbour gets the keyboard.
    Keys.onReturnPressed: event => { if (!event.isAutoRepeat && !isBusy) clicked() }
    Keys.onEnterPressed: event => { if (!event.isAutoRepeat && !isBusy) clicked() }
    Keys.onSpacePressed: event => event.accepted = isBusy

    // Who wonders why it can't be used points at it. In an item of its own, since that takes all buttons of the mouse:
    // the right one would press this.
    Item {
        anchors.fill: parent

        HoverHandler {
            id: pointer
        }
    }
    MouseArea {
        anchors.fill: parent
        enabled: button.isBusy
    }

    contentItem: Item {
        implicitWidth: row.implicitWidth
        implicitHeight: row.implicitHeight

        Row {
            id: row

            anchors.verticalCenter: parent.verticalCenter
            x: button.isLeading ? 0 : (parent.width - width) / 2
            spacing: button.spacing

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: button.icon.name
                color: button.foreground
                width: button.icon.width
                height: button.icon.height
                visible: name
            }
            Label {
                text: button.text
                color: button.foreground
                font: button.font
                visible: text
                Accessible.ignored: true
            }
        }
    }

    background: Rectangle {
        radius: Theme.radius
        color: button.highlighted ? button.tint : button.flat ? "transparent" : Theme.control
        border.color: Theme.separator
        border.width: button.flat || button.highlighted ? 0 : 1

        Rectangle {
            anchors.fill: parent
            radius: parent.radius
            color: Theme.fill
            opacity: button.down ? 1 : button.hovered ? 0.5 : 0
        }
        Rectangle {
            anchors.fill: parent
            anchors.margins: -2 * Theme.focusRing
            radius: parent.radius + 2 * Theme.focusRing
            color: "transparent"
            border.color: Theme.accent
            border.width: Theme.focusRing
            // Also in a dialog that has just opened: there it tells what Return does.
            visible: button.visualFocus || button.activeFocus && button.focusReason === Qt.PopupFocusReason
        }
    }
}
