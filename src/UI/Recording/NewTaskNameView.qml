import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Asks for the name of the task that was just recorded. There is no way past it: the recording gets a name, or goes
/// into the trash.
ColumnLayout {
    id: sheet

    required property AppModel model
    readonly property NamingFlow naming: model.naming
    readonly property alias title: heading.text

    spacing: 18
    onVisibleChanged: if (visible) name.focus = true

    RowLayout {
        spacing: 10

        Image {
            id: character

            Layout.preferredWidth: 140
            Layout.preferredHeight: 158
            source: sheet.visible ? CharacterArtwork.source("OrvelMotion_inspectFolder") : "" // to unpack it takes time
            sourceSize: Qt.size(280, 0)
            fillMode: Image.PreserveAspectFit
            verticalAlignment: Image.AlignBottom
            mipmap: true
            visible: character.status === Image.Ready
            Accessible.ignored: true
        }
        Heading {
            id: heading

            Layout.fillWidth: true
            padding: 14
            text: AppText.bilingual("给这项工作取个名字", "Name this workflow")
            font: Theme.title2
            wrapMode: Text.Wrap

            Item {
                anchors.fill: parent
                z: -1  // behind the text

                SoftShadow {
                    anchors.fill: parent
                    radius: 15
                    spread: 12
                    strength: 0.12
                    drop: 3
                }
                Rectangle {
                    anchors.fill: parent
                    radius: 15
                    color: Theme.control
                    border.color: Theme.separator
                }
            }
        }
    }

    RowLayout {
        spacing: 8
        visible: sheet.naming.endReason

        Icon {
            Layout.alignment: Qt.AlignTop
            name: "exclamationmark.triangle"
            color: Theme.orange
        }
        Label {
            Layout.fillWidth: true
            Layout.preferredWidth: 1  // it wraps, and makes the sheet no wider
            text: sheet.naming.endReason
            wrapMode: Text.Wrap
        }
    }
    ColumnLayout {
        Layout.preferredWidth: 512
        spacing: 7

        TextField {
            id: name

            Layout.fillWidth: true
            focus: true
            font: Theme.title3
            placeholderText: AppText.bilingual("例如：每周销售数据整理", "For example: Weekly sales data cleanup")
            Accessible.name: heading.text
            text: sheet.naming.newTaskNameDraft
            enabled: !sheet.naming.isBusy
            onTextEdited: sheet.naming.newTaskNameDraft = text
            onAccepted: sheet.naming.confirmNewTaskName()
        }
        Label {
            Layout.fillWidth: true
            text: AppText.bilingual("用一看就懂的名字，以后在工作包列表里更好找。",
                                    "Choose a clear name so this workflow is easy to find later.")
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
        }
    }

    GridLayout {
        // Side by side where there is room for it
        columns: status.implicitWidth + 28 + actions.implicitWidth <= sheet.width ? 2 : 1
        columnSpacing: 28
        rowSpacing: 14

        RowLayout {
            id: status

            spacing: 6

            Icon {
                implicitWidth: 14
                implicitHeight: 14
                name: sheet.naming.isBusy ? "arrow.triangle.2.circlepath" : "pencil.circle.fill"
                color: Theme.secondaryText
            }
            Label {
                text: sheet.naming.isBusy
                      ? AppText.bilingual("正在安全保存原始材料…", "Safely preserving the original evidence…")
                      : AppText.bilingual("录制已结束，等待命名", "Recording finished and is waiting for a name")
                font: Theme.caption
                color: Theme.secondaryText
            }
        }
        RowLayout {
            id: actions

            Layout.fillWidth: true
            spacing: Theme.spacing
            enabled: !sheet.naming.isBusy

            Item {
                Layout.fillWidth: true
            }
            Button {
                text: AppText.bilingual("放弃", "Discard")
                isDestructive: true
                foreground: Theme.text
                onClicked: abandonQuestion.open()
            }
            Button {
                text: AppText.bilingual("重录", "Record Again")
                isDestructive: true
                foreground: Theme.text
                onClicked: rerecordQuestion.open()
            }
            Button {
                text: AppText.bilingual("整理成工作包", "Create Work Bundle")
                icon.name: "shippingbox.fill"
                highlighted: true
                enabled: sheet.naming.hasName
                onClicked: sheet.naming.confirmNewTaskName()
            }
        }
    }

    DiscardQuestion {
        id: abandonQuestion

        title: AppText.bilingual("放弃这次记录吗？", "Discard this recording?")
        message: AppText.bilingual("不会生成工作包；原始材料将放入设置里的废纸篓，保留 %1 天，之后自动删除。",
                                   "No work bundle will be created. The original evidence goes to Trash in Settings for %1 days, then is automatically deleted.",
                                   [sheet.model.trash.retentionDays])
        keepText: AppText.bilingual("继续命名", "Keep Naming")
        discardText: AppText.bilingual("放弃", "Discard")
        onClosed: name.focus = true  // what is typed next is the name, not a press of the button behind
        onDiscarded: sheet.naming.abandon()
    }
    DiscardQuestion {
        id: rerecordQuestion

        title: AppText.bilingual("放弃当前记录并重新录制吗？", "Discard the current recording and record again?")
        message: AppText.bilingual("当前记录会放入设置里的废纸篓，保留 %1 天；重新录制会经过 %2 秒倒计时。",
                                   "The current recording goes to Trash in Settings for %1 days. A new recording starts after a %2-second countdown.",
                                   [sheet.model.trash.retentionDays, CountdownLength.Seconds])
        keepText: AppText.bilingual("继续命名", "Keep Naming")
        discardText: AppText.bilingual("放弃并重录", "Discard and Record Again")
        onClosed: name.focus = true
        onDiscarded: sheet.naming.rerecord()
    }
    NoticeAlert {
        notices: sheet.naming.notices
    }
}
