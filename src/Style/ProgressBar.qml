import QtQuick
import QtQuick.Templates as T

T.ProgressBar {
    id: bar

    implicitWidth: 230
    implicitHeight: 6
    // Qt Quick tells screen readers no value of one.
    Accessible.description: indeterminate ? "" : Math.round(100 * position) + "%"

    background: Rectangle {
        radius: height / 2
        color: Theme.fill
    }
    contentItem: Item {
        clip: true

        Rectangle {
            id: done

            height: parent.height
            width: parent.width * (bar.indeterminate ? 0.3 : bar.position)
            radius: height / 2
            color: Theme.accent

            Behavior on width {
                enabled: !bar.indeterminate
                NumberAnimation {
                    duration: 250
                    easing.type: Easing.OutCubic
                }
            }
            XAnimator on x {
                running: bar.indeterminate && bar.visible
                from: -0.3 * bar.width
                to: bar.width
                duration: 1400
                loops: Animation.Infinite
                onRunningChanged: if (!running) done.x = 0
            }
        }
    }
}
