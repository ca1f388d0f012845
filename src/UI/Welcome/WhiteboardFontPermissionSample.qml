import QtQuick
import QtQuick.Layouts
import Brivanta.App
import Brivanta.UI

/// The second board of the first meeting as it looks when everything is there.
ColumnLayout {
    id: sample

    required property var handwriting
    readonly property var rows: [
        ["屏幕录制", "只在主动演示期间记录任务相关关键画面，不保存完整屏幕视频。", "rectangle.on.rectangle"],
        ["麦克风", "记录演示时的讲解，并在本机转写。", "mic.fill"],
        ["辅助功能", "按住 Ctrl＋右键点击或拖框标重点，普通右键不受影响。", "accessibility"]
    ]

    spacing: 14

    RowLayout {
        WelcomeBoardText {
            Layout.fillWidth: true
            text: "开工前，帮我打开 3 项权限"
            size: 27
            isBold: true
            handwriting: sample.handwriting
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: Math.ceil(0.72 * font.pixelSize)
            Accessible.role: Accessible.Heading
            Accessible.name: text
        }
        PlaygroundLabel {
            leftPadding: 10
            rightPadding: 10
            topPadding: 5
            bottomPadding: 5
            text: "已准备 3 / 3"
            color: WelcomeBoardPalette.readyGreen
            font.bold: true
            background: Rectangle {
                radius: height / 2
                color: "#b8ffffff"
            }
        }
    }
    Repeater {
        model: sample.rows

        WelcomePermissionRow {
            required property var modelData

            Layout.fillWidth: true
            access: PermissionSetup.Granted
            title: modelData[0]
            detail: modelData[1]
            symbol: modelData[2]
            handwriting: sample.handwriting
            grantedText: "已准备"
        }
    }
    Item {
        Layout.fillHeight: true
    }
}
