import QtQuick
import QtQuick.Templates as T

T.Slider {
    id: slider

    /// Where the handle is drawn, from 0 to 1
    property real shownPosition: visualPosition
    // Read by screen readers
    readonly property real minimumValue: from
    readonly property real maximumValue: to

    function act(step: var) {
        if (!enabled || T.ApplicationWindow.window?.isBehindSheet(slider)) return
        step()
        moved()
    }

    implicitWidth: 200
    implicitHeight: 24
    padding: 2
    opacity: enabled ? 1 : 0.45
    Accessible.onIncreaseAction: act(increase)
    Accessible.onDecreaseAction: act(decrease)

    background: Rectangle {
        x: slider.leftPadding
        y: (slider.height - height) / 2
        width: slider.availableWidth
        height: 4
        radius: 2
        color: Theme.fill

        Rectangle {
            width: slider.handle.x + slider.handle.width / 2 - slider.leftPadding
            height: parent.height
            radius: parent.radius
            color: Theme.accent
        }
    }
    handle: Rectangle {
        x: slider.leftPadding + slider.shownPosition * (slider.availableWidth - width)
        y: (slider.height - height) / 2
        width: 16
        height: 16
        radius: 8
        color: slider.pressed ? Theme.accent : Theme.control
        border.color: slider.visualFocus ? Theme.accent : Theme.decoration
        border.width: slider.visualFocus ? Theme.focusRing : 1
    }
}
