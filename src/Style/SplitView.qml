import QtQuick
import QtQuick.Templates as T

/// For things side by side.
T.SplitView {
    // A thin line that is easy to catch
    handle: Rectangle {
        id: line

        implicitWidth: 1
        color: T.SplitHandle.pressed ? Theme.accent : Theme.separator
        containmentMask: Item {
            x: -4
            width: 9
            height: line.height
        }
    }
}
