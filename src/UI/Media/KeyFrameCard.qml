import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// One key-step screenshot, and the button that leaves it out of the next revision.
FocusScope {
    id: card

    required property int index
    required property var row
    required property bool canRemove

    signal opened
    signal removed
    signal restored
    signal failed

    function toggleRemoval() {
        if (canRemove) row.isRemoved ? restored() : removed()
    }

    // The strip comes back to the picture, not to the button beside it
    onActiveFocusChanged: if (!activeFocus) picture.focus = true
    width: 184
    height: 112
    opacity: row.isRemoved ? 0.86 : 1

    PictureButton {
        id: picture

        anchors.fill: parent
        radius: 10
        focus: true
        focusPolicy: Qt.NoFocus
        hasRing: activeFocus
        source: card.row.source
        text: !card.row.isRemoved ? card.row.description
              : AppText.bilingual("%1，新版本不保留", "%1. Removed from New Version", [card.row.description])
        ToolTip.text: AppText.bilingual("%1，点击放大查看", "%1. Open full-size preview", [text])
        Accessible.description: !card.canRemove ? AppText.bilingual("点击放大查看", "Open full-size preview")
            : card.row.isRemoved ? AppText.bilingual("点击放大查看，按 Delete 撤销移除",
                                                     "Open full-size preview. Delete undoes the removal")
            : AppText.bilingual("点击放大查看，按 Delete 从新版本移除",
                                "Open full-size preview. Delete removes it from the new version")
        onClicked: card.opened()
        onFailed: card.failed()

        Rectangle {
            anchors.fill: parent
            radius: picture.radius
            color: "#8f000000"
            visible: card.row.isRemoved

            Column {
                anchors.centerIn: parent
                width: parent.width - 16
                spacing: 4

                Icon {
                    anchors.horizontalCenter: parent.horizontalCenter
                    name: "minus.circle.fill"
                    color: "white"
                }
                Label {
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: AppText.bilingual("新版本不保留", "Removed from New Version")
                    font: Theme.caption
                    color: "white"
                    wrapMode: Text.Wrap
                }
            }
        }
    }
    Button {
        id: corner

        anchors.right: parent.right
        width: 44
        height: 44
        // Tab comes to that of the picture where the keyboard is
        focusPolicy: card.ListView.isCurrentItem ? Qt.TabFocus : Qt.NoFocus
        Keys.onBacktabPressed: picture.forceActiveFocus(Qt.BacktabFocusReason)
        icon.name: card.row.isRemoved ? "arrow.uturn.backward" : "xmark"
        icon.width: 13
        icon.height: 13
        isDestructive: !card.row.isRemoved
        foreground: Theme.text
        visible: card.canRemove
        Accessible.name: card.row.isRemoved
            ? AppText.bilingual("撤销移除，%1", "Undo removal, %1", [card.row.description])
            : AppText.bilingual("从新版本草稿移除，%1", "Remove from the new-version draft, %1", [card.row.description])
        Accessible.description: card.row.isRemoved
            ? AppText.bilingual("恢复这个关键步骤到新版本", "Restores this key step to the new version")
            : AppText.bilingual("原工作包不变，只在新版本中移除这个关键步骤",
                                "Keeps the original bundle unchanged and removes this key step only from the new version")
        ToolTip.text: card.row.isRemoved
            ? AppText.bilingual("撤销移除", "Undo removal")
            : AppText.bilingual("仅在新版本草稿中移除", "Remove only from the new-version draft")
        onClicked: card.toggleRemoval()

        background: Item {
            RoundSurface {
                anchors.centerIn: parent
                width: 28
                height: 28
                isHovered: corner.hovered
                border.color: corner.visualFocus ? Theme.accent : Theme.separator
                border.width: corner.visualFocus ? Theme.focusRing : 1
            }
        }
    }
}
