import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// One entry of the trash: what it is, how long it stays, and what can be done with it.
FocusScope {
    id: entry

    required property int index
    required property var row
    required property bool isLoadingPreview
    required property bool canAct
    required property bool canRestore
    readonly property ListView list: ListView.view  ///< a RecoveryList
    /// A view creates its rows in any order, so Tab enters only this one by itself.
    readonly property int buttonFocus: ListView.isCurrentItem || activeFocus ? Qt.StrongFocus : Qt.ClickFocus

    signal previewRequested
    signal restoreRequested
    signal deletionRequested

    function enter(atEnd: bool) {
        if (atEnd) deletion.forceActiveFocus(Qt.BacktabFocusReason)
        else preview.forceActiveFocus(Qt.TabFocusReason)
    }

    implicitHeight: content.implicitHeight + 2 * content.y
    onActiveFocusChanged: {
        if (!activeFocus) return
        list.currentIndex = index
        if (restore.focus && !restore.enabled) preview.focus = true
    }
    // When the entry goes away that has the keyboard, the view gives it to the next one: never to the button there that
    // had it last, which may delete.
    ListView.onIsCurrentItemChanged: if (!ListView.isCurrentItem) restore.focus = true
    Keys.onUpPressed: list.enter(index - 1, false)
    Keys.onDownPressed: list.enter(index + 1, false)
    Accessible.role: Accessible.ListItem
    Accessible.name: row.title
    Accessible.description: row.version

    ColumnLayout {
        id: content

        x: 16
        y: 14
        width: parent.width - 2 * x
        spacing: 10

        RowLayout {
            spacing: 12

            Icon {
                Layout.alignment: Qt.AlignTop
                implicitWidth: 22
                implicitHeight: 22
                name: entry.row.symbol
                color: Theme.secondaryText
            }
            ColumnLayout {
                Layout.alignment: Qt.AlignTop
                spacing: 4

                TextEdit {
                    Layout.fillWidth: true
                    text: entry.row.title
                    textFormat: Text.PlainText
                    font: Theme.headline
                    color: Theme.text
                    selectionColor: Theme.accent
                    selectedTextColor: Theme.textOnColor
                    wrapMode: Text.Wrap
                    readOnly: true
                    selectByMouse: true
                }
                Label {
                    text: entry.row.kind + " · " + entry.row.version
                    font: Theme.caption
                    color: Theme.secondaryText
                }
                Label {
                    text: entry.row.removed
                    font: Theme.caption
                    color: Theme.secondaryText
                }
            }
            ColumnLayout {
                Layout.alignment: Qt.AlignTop
                spacing: 4

                Label {
                    Layout.alignment: Qt.AlignRight
                    text: entry.row.remaining
                    font.pointSize: Theme.callout.pointSize
                    font.weight: Font.Medium
                }
                Label {
                    Layout.alignment: Qt.AlignRight
                    text: entry.row.size
                    font: Theme.caption
                    color: Theme.secondaryText
                }
            }
        }
        RowLayout {
            Layout.alignment: Qt.AlignRight
            spacing: 10

            BusyIndicator {
                implicitWidth: 16
                implicitHeight: 16
                visible: entry.isLoadingPreview
            }
            Button {
                id: preview

                text: AppText.bilingual("查看素材", "Preview Files")
                subject: entry.row.title
                Accessible.description: entry.row.version
                focusPolicy: entry.buttonFocus
                enabled: entry.canAct
                onClicked: entry.previewRequested()
                Keys.onBacktabPressed: event => event.accepted = entry.list.enter(entry.index - 1, true)
            }
            // Says also why the button can't be pressed, which the button itself would not.
            Item {
                implicitWidth: restore.implicitWidth
                implicitHeight: restore.implicitHeight
                ToolTip.visible: pointer.hovered || restore.visualFocus && UserHands.areStepping
                ToolTip.delay: Theme.toolTipDelay
                ToolTip.text: entry.canRestore
                              ? AppText.bilingual("恢复内容，不会自动开始录制或 AI 分析",
                                                  "Restore without starting recording or AI analysis")
                              : AppText.bilingual("请先完成当前录制、命名或打包",
                                                  "Finish the current recording, naming, or packaging first")

                HoverHandler {
                    id: pointer
                }
                Button {
                    id: restore

                    text: AppText.bilingual("恢复", "Restore")
                    subject: entry.row.title
                    Accessible.description: entry.row.version
                    highlighted: true
                    focus: true
                    focusPolicy: entry.buttonFocus
                    enabled: entry.canAct && entry.canRestore
                    onClicked: entry.restoreRequested()
                }
            }
            Button {
                id: deletion

                text: AppText.bilingual("永久删除…", "Delete Permanently…")
                subject: entry.row.title
                Accessible.description: entry.row.version
                isDestructive: true
                focusPolicy: entry.buttonFocus
                enabled: entry.canAct
                onClicked: entry.deletionRequested()
                Keys.onTabPressed: event => event.accepted = entry.list.enter(entry.index + 1, false)
            }
        }
    }
    Rectangle {
        x: content.x
        y: parent.height - height
        width: parent.width - x
        height: 1
        color: Theme.separator
        visible: entry.index < entry.list.count - 1
    }
}
