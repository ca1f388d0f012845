import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// What the user has to do in the agent's window below.
Panel {
    id: panel

    required property string agentName
    /// The agent is a page in a browser, which can't open the work bundle by its path
    property bool needsFile: false
    readonly property string spokenAction: needsFile
        ? AppText.bilingual("浏览器里的 AI 需要 ZIP 文件本身，可以在任务的菜单中显示它",
                            "An AI in a browser needs the ZIP file itself, which the task's menu shows")
        : AppText.bilingual("到 %1 的输入框里按 ⌘V", "In the input of %1, press ⌘V", [agentName])

    signal fileWanted

    // The keyboard stays in the other program, so nothing else would read it. Whoever listens has no mouse to click with.
    onVisibleChanged: if (visible) ScreenReader.say(ScreenReader.sentences([title.text, spokenAction, end.text]))

    color: blends ? "transparent" : card.color  // or its round corners look frayed
    cardRadius: card.radius

    Rectangle {
        id: card

        anchors.fill: parent
        radius: 20
        color: Theme.background
        border.color: Qt.tint(Theme.background, Qt.alpha(Theme.text, 0.12))  // nothing lies below it without a compositor
        Accessible.role: Accessible.Grouping
        Accessible.name: title.text

        ColumnLayout {
            anchors.fill: parent
            anchors.margins: 24
            spacing: 14

            RowLayout {
                Label {
                    id: title

                    Layout.fillWidth: true
                    text: AppText.bilingual("开工说明已复制", "Start-work note copied")
                    font: Theme.headline
                }
                Button {
                    icon.name: "xmark"
                    icon.width: 12
                    icon.height: 12
                    padding: 4
                    flat: true
                    focusPolicy: Qt.NoFocus
                    foreground: Theme.secondaryText
                    Accessible.name: AppText.bilingual("关闭提示", "Close hint")
                    onClicked: panel.close()
                }
            }
            Label {
                Layout.alignment: Qt.AlignHCenter
                text: AppText.bilingual("⌘ V", "⌘ V")
                font: Qt.font({family: Theme.title2.family, pixelSize: 44, weight: Font.Bold})
                color: Theme.accent
                visible: !panel.needsFile
                Accessible.name: AppText.bilingual("Command 加 V", "Command V")
            }
            Label {
                id: action

                Layout.fillWidth: true
                horizontalAlignment: Text.AlignHCenter
                text: panel.needsFile
                    ? AppText.bilingual("浏览器里的 AI 需要 ZIP 文件本身", "An AI in a browser needs the ZIP file itself")
                    : AppText.bilingual("点击 %1 的输入框，再按 ⌘V", "Click the input in %1, then press ⌘V",
                                        [panel.agentName])
                font: Qt.font({
                    family: Theme.title3.family,
                    pointSize: Theme.title3.pointSize,
                    weight: Font.DemiBold
                })
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
            }
            Button {
                Layout.alignment: Qt.AlignHCenter
                text: AppText.bilingual("显示 ZIP 文件", "Show ZIP File")
                highlighted: true
                focusPolicy: Qt.NoFocus
                visible: panel.needsFile
                onClicked: panel.fileWanted()
            }
            Label {
                Layout.fillWidth: true
                horizontalAlignment: Text.AlignHCenter
                text: AppText.bilingual("把它拖进对话，点击输入框，再按 ⌘V。",
                                        "Drag it into the chat, click the input there, then press ⌘V.")
                font: Theme.callout
                wrapMode: Text.Wrap
                visible: panel.needsFile
            }
            Label {
                id: end

                Layout.alignment: Qt.AlignHCenter
                text: AppText.bilingual("检查内容后，由你发送。", "Review the content, then send it yourself.")
                font: Theme.callout
                color: Theme.secondaryText
            }
        }
    }
}
