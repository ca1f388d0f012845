import QtQuick
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// What a recording needs from the desktop, and how much of it is there.
ColumnLayout {
    id: page

    required property PermissionSetup permissions
    required property Notices notices
    /// What is recorded can't be turned into text on this computer.
    required property bool lacksSpeech
    /// PermissionSetup.AppPermissionKind of the one that comes next; -1 when all are there
    required property int current
    readonly property var access: [permissions.screenRecording, permissions.microphone, permissions.accessibility]
    /// What a screen reader says when the page appears
    readonly property string summary: ScreenReader.sentences([heading.text, count.text, permissions.sessionObstacle,
                                                              lacksSpeech ? microphone.detail : ""])
    readonly property int grantedCount: access.filter(state => state === PermissionSetup.Granted).length

    /// What it is for, or else what is wrong with it
    function detail(kind: int, access: int, purpose: string): string {
        return access === PermissionSetup.Unavailable ? permissions.reasonFor(kind) : purpose
    }

    spacing: notices.isShown || permissions.sessionObstacle ? 8 : 14

    RowLayout {
        spacing: 12

        WelcomeBoardText {
            id: heading

            Layout.fillWidth: true
            text: page.permissions.sessionObstacle
                  ? AppText.bilingual("换一种方式登录，就能开工", "Log in another way, and we can start")
                  : page.grantedCount === 3
                  ? AppText.bilingual("需要的 %1 项权限都已打开", "All %1 permissions that I need are on", [3])
                  : AppText.bilingual("开工前，帮我打开 %1 项权限", "Before we start, turn on %1 permissions", [3])
            size: AppText.usesChinese ? 27 : 24
            isBold: true
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: Math.ceil(0.72 * font.pixelSize)
            elide: Text.ElideRight
            Accessible.role: Accessible.Heading
            Accessible.name: text
        }
        Rectangle {
            implicitWidth: count.implicitWidth + 20
            implicitHeight: count.implicitHeight + 10
            radius: height / 2
            color: "#b8ffffff"

            Text {
                id: count

                anchors.centerIn: parent
                text: AppText.bilingual("已准备 %1 / %2", "Ready %1 / %2", [page.grantedCount, 3])
                color: page.grantedCount === 3 ? WelcomeBoardPalette.readyGreen : WelcomeBoardPalette.inkBlue
                font: Qt.font({family: Theme.body.family, pixelSize: 13, weight: Font.Bold})
                Accessible.role: Accessible.StaticText
                Accessible.name: text
            }
        }
    }
    WelcomeBoardText {
        Layout.fillWidth: true
        text: page.permissions.sessionObstacle
        size: 14
        color: WelcomeBoardPalette.orange
        wrapMode: Text.Wrap
        visible: text
        Accessible.role: Accessible.AlertMessage
        Accessible.name: text
    }
    WelcomePermissionRow {
        Layout.fillWidth: true
        access: page.permissions.screenRecording
        title: AppText.bilingual("屏幕录制", "Screen Recording")
        detail: page.detail(PermissionSetup.ScreenRecording, access,
                            AppText.bilingual("只在主动演示期间记录任务相关关键画面，不保存完整屏幕视频。",
                                              "Captures task-relevant key screens only during a demonstration; it does not save a full screen video."))
        symbol: "rectangle.on.rectangle"
        isCurrent: page.current === PermissionSetup.ScreenRecording
    }
    WelcomePermissionRow {
        id: microphone

        Layout.fillWidth: true
        access: page.permissions.microphone
        title: AppText.bilingual("麦克风", "Microphone")
        detail: page.detail(PermissionSetup.Microphone, access,
                            page.lacksSpeech
                            ? AppText.bilingual("会录下你的讲解，但这台电脑还不能把它变成文字。可以先用，录完后自己写几句任务说明。",
                                                "Records what you explain, but this computer can't turn it into text yet. You can start all the same, and write a few lines about the task afterwards.")
                            : AppText.bilingual("记录演示时的讲解，并在本机转写。",
                                                "Records what you explain during the demonstration and transcribes it on this Mac."))
        symbol: "mic.fill"
        isCurrent: page.current === PermissionSetup.Microphone
    }
    WelcomePermissionRow {
        Layout.fillWidth: true
        access: page.permissions.accessibility
        title: AppText.bilingual("辅助功能", "Accessibility")
        detail: page.detail(PermissionSetup.Accessibility, access, page.permissions.accessibilityAdvice ||
                            AppText.bilingual("按住 Control＋双指点击或拖框标重点，普通右键不受影响。",
                                              "Hold Control + secondary click or drag to mark; ordinary right-clicks are unaffected."))
        symbol: "accessibility"
        isCurrent: page.current === PermissionSetup.Accessibility
    }
    RowLayout {
        spacing: 8
        visible: page.notices.isShown

        Icon {
            Layout.alignment: Qt.AlignTop
            implicitWidth: 15
            implicitHeight: 15
            name: "exclamationmark.triangle.fill"
            color: WelcomeBoardPalette.orange
        }
        WelcomeBoardText {
            Layout.fillWidth: true
            text: page.notices.message
            size: 12.5
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
            Accessible.role: Accessible.AlertMessage
            Accessible.name: text
        }
        Button {
            Layout.alignment: Qt.AlignTop
            icon.name: "xmark"
            icon.width: 10
            icon.height: 10
            padding: 4
            flat: true
            foreground: WelcomeBoardPalette.inkBlue
            Accessible.name: AppText.bilingual("关闭提示", "Dismiss message")
            onClicked: page.notices.dismiss()
        }
    }
    Item {
        Layout.fillHeight: true
    }
}
