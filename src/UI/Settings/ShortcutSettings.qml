import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The shortcut that starts and stops a recording from anywhere.
SettingsGroup {
    id: view

    required property GlobalShortcutSetup shortcut

    title: AppText.bilingual("快捷键", "Keyboard Shortcut")
    note: AppText.bilingual("默认不设置。快捷键只用于开始和结束录制。",
                            "None by default. The shortcut only starts and ends a recording.")
          + "\n"
          + AppText.bilingual("只有在录制时，才会记下回车、Esc、方向键这类按键和 Ctrl+S 这类快捷键。输入文字时按了哪些键不会记下，只会记下输入过文字；截图里可能看得到这些文字。",
                              "Only while you record, keys such as Return, Escape and the arrows are noted, and shortcuts "
                              + "such as Ctrl+S. It is noted that you typed, not which letters; pictures of the screen may show them.")

    RowLayout {
        Layout.margins: 14
        spacing: 14

        ColumnLayout {
            spacing: 3

            Label {
                id: purpose

                Layout.fillWidth: true
                text: AppText.bilingual("开始 / 结束栖递", "Start / Stop Vantle")
            }
            Announcement {
                Layout.fillWidth: true
                text: view.shortcut.error
                font: Theme.caption
                color: Theme.orange
                wrapMode: Text.Wrap
                visible: text
            }
        }
        Button {
            id: button

            readonly property string current: view.shortcut.displayText || AppText.bilingual("未设置", "Not Set")

            implicitWidth: 170
            text: recorder.activeFocus ? recorder.Accessible.name : current
            ToolTip.text: AppText.bilingual("点击录制；按 Delete 清除，按 Esc 取消。",
                                            "Click to record. Delete clears; Esc cancels.")
            highlighted: recorder.activeFocus
            Accessible.name: AppText.bilingual("%1：%2", "%1: %2", [purpose.text, current])
            onClicked: recorder.forceActiveFocus()

            ShortcutRecorder {
                id: recorder

                anchors.fill: parent
                Accessible.role: Accessible.StaticText
                Accessible.name: AppText.bilingual("请按快捷键…", "Type Shortcut…")
                Accessible.description: AppText.bilingual("按 Delete 清除，按 Esc 取消。", "Delete clears; Escape cancels.")
                shortcut: view.shortcut
                onFinished: button.forceActiveFocus(Qt.TabFocusReason)
            }
        }
    }
}
