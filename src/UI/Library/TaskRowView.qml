import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// One task of the library.
Item {
    id: view

    required property var row
    /// Why it can't be renamed or pinned now; empty when it can.
    required property string obstacle
    /// The same for a new name, once it is the only one selected.
    required property string renamingObstacle
    required property bool isOnlySelected
    /// Among all tasks, for screen readers
    required property string position
    /// Whether the keyboard works on the list, and on this row.
    required property bool hasFocus
    required property bool isCurrent

    property bool isRenaming: false

    signal selectRequested
    signal renameRequested(string name)
    /// The keyboard belongs to the list again.
    signal renamingEnded
    signal pinRequested
    signal resumeRequested

    function endRenaming() {
        // Whoever has clicked elsewhere goes on there.
        const isHere = nameField.item.activeFocus || !Window.active
        isRenaming = false
        focus = true  // and not the field that is gone, when the keyboard comes back to this row
        if (isHere) renamingEnded()
    }

    implicitHeight: content.implicitHeight + 18
    Accessible.role: Accessible.ListItem
    Accessible.name: row.title
    Accessible.description: AppText.bilingual("%1。选择并查看这个工作包", "%1. Select and view this work bundle",
                                              [[row.hasUnreadResult ? unread.Accessible.name : "",
                                                row.isPinned ? AppText.bilingual("已置顶", "Pinned") : "",
                                                row.details, position].filter(text => text).join(" · ")])
    Accessible.selectable: true
    Accessible.selected: row.isSelected
    Accessible.onPressAction: if (!ApplicationWindow.window?.isBehindSheet(view)) selectRequested()

    HoverHandler {
        id: pointer
    }
    Rectangle {
        anchors.fill: parent
        anchors.leftMargin: 8
        anchors.rightMargin: 8
        radius: Theme.radius
        color: view.row.isSelected ? Qt.alpha(Theme.accent, view.hasFocus ? 0.22 : 0.13)
             : pointer.hovered ? Qt.alpha(Theme.fill, Theme.fill.a / 2) : "transparent"
        border.color: Theme.accent
        border.width: view.isCurrent && !view.row.isSelected ? 1 : 0
    }
    ColumnLayout {
        id: content

        x: 18
        y: 9
        // The new name has the room of the buttons, which are not seen meanwhile
        width: view.isRenaming ? view.width - 2 * x : actions.x - x - 2
        spacing: 3

        Loader {
            id: nameField

            Layout.fillWidth: true
            active: view.isRenaming
            visible: active
            // With keys that the field doesn't use, the list behind it would delete or move the task
            Keys.onPressed: event => event.accepted = event.key !== Qt.Key_Tab && event.key !== Qt.Key_Backtab
            sourceComponent: TaskNameField {
                title: view.row.title
                onCommitted: name => {
                    if (!view.isRenaming) return
                    view.endRenaming()
                    view.renameRequested(name)
                }
                onCancelled: view.endRenaming()
            }
        }
        RowLayout {
            spacing: 6
            visible: !view.isRenaming

            Label {
                Layout.fillWidth: true
                text: view.row.title
                font: Theme.headline
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
            }
            Rectangle {
                id: unread

                implicitWidth: 7
                implicitHeight: 7
                radius: width / 2
                color: Theme.accent
                // Keeps its place: one that came later could lie on the title for a moment
                opacity: view.row.hasUnreadResult ? 1 : 0
                Accessible.role: Accessible.Graphic
                Accessible.name: AppText.bilingual("整理完成，尚未查看", "Completed, unread")
                Accessible.ignored: !view.row.hasUnreadResult
            }
            Label {
                leftPadding: 6
                rightPadding: 6
                topPadding: 1
                bottomPadding: 1
                text: AppText.bilingual("待命名", "Needs name")
                font: Theme.caption2
                color: Theme.orange
                visible: view.row.needsName
                Accessible.name: AppText.bilingual("这项工作待命名", "This workflow needs a name")
                background: Rectangle {
                    radius: height / 2
                    color: Qt.alpha(Theme.orange, 0.12)
                }
            }
        }
        Label {
            Layout.fillWidth: true
            text: view.row.detailsToFit
            Accessible.name: view.row.details
            font: Theme.caption
            color: Theme.secondaryText
            elide: Text.ElideRight
        }
        BackgroundJobStatus {
            Layout.fillWidth: true
            job: view.row.job
            canResume: view.row.job.canResume && !view.isOnlySelected
            visible: view.row.hasJob
            onResumeRequested: view.resumeRequested()
        }
    }
    // They keep their place while they are not seen, so that nothing moves under the pointer
    Row {
        id: actions

        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter

        RowButton {
            icon.name: "pencil"
            isShown: view.isOnlySelected && !view.isRenaming
            obstacle: view.renamingObstacle
            enabled: !obstacle && isShown
            purpose: AppText.bilingual("重命名", "Rename")
            onClicked: {
                view.selectRequested()
                view.isRenaming = true
            }
        }
        RowButton {
            icon.name: view.row.isPinned ? "pin.fill" : "pin"
            foreground: view.row.isPinned ? Theme.orange : Theme.secondaryText
            isShown: (view.row.isPinned || view.row.isSelected || pointer.hovered) && !view.isRenaming
            purpose: view.row.isPinned ? AppText.bilingual("取消置顶", "Unpin") : AppText.bilingual("置顶", "Pin to Top")
            onClicked: view.pinRequested()
        }
    }

    component RowButton: Button {
        property bool isShown
        property string purpose
        property string obstacle: view.obstacle

        padding: 6
        icon.width: 13
        icon.height: 13
        foreground: Theme.secondaryText
        flat: true
        focusPolicy: Qt.NoFocus
        opacity: isShown ? (enabled ? 1 : 0.45) : 0
        enabled: !obstacle
        ToolTip.text: obstacle || purpose
        Accessible.name: ScreenReader.nameOf(purpose, enabled)
        Accessible.description: obstacle
    }
}
