import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Takes the place of a task's title while the user changes it. Leaving it keeps the new name, Escape the old one.
TextField {
    id: field

    /// The old name. What is written stays when something else of the task changes meanwhile.
    required property string title

    signal committed(string name)
    signal cancelled

    topPadding: 3
    bottomPadding: 3
    leftPadding: 6
    font: Theme.headline
    placeholderText: AppText.bilingual("任务名称", "Task name")
    Accessible.name: AppText.bilingual("重命名任务", "Rename task")
    Component.onCompleted: {
        text = title
        forceActiveFocus()
        selectAll()
    }
    onAccepted: committed(text)
    // Another window may only be needed to look something up
    onActiveFocusChanged: if (!activeFocus && Window.active) committed(text)
    Keys.onEscapePressed: cancelled()
}
