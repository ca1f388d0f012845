import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Lies over the workbench while a recording that has just ended is put together.
Rectangle {
    id: overlay

    required property AppModel model
    readonly property bool isShown: model.activity.isPackaging && !model.activity.isBackgroundWorking

    color: "#2e000000"
    opacity: isShown ? 1 : 0
    visible: opacity > 0

    Behavior on opacity {
        NumberAnimation {
            duration: 180
            easing.type: Easing.InOutQuad
        }
    }

    // Takes all clicks and wheels
    MouseArea {
        anchors.fill: parent
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
    }
    Rectangle {
        anchors.centerIn: parent
        width: column.width + 60
        height: column.height + 48
        radius: 16
        color: Theme.background
        border.color: Theme.separator

        Column {
            id: column

            anchors.centerIn: parent
            spacing: 14

            ProgressBar {
                anchors.horizontalCenter: parent.horizontalCenter
                value: overlay.model.processing.progress
                indeterminate: value === 0
                Accessible.name: progress.text
            }
            Label {
                id: progress

                anchors.horizontalCenter: parent.horizontalCenter
                text: AppText.bilingual("正在整理并打包…", "Organizing and packaging…")
                font: Theme.headline
            }
            Label {
                anchors.horizontalCenter: parent.horizontalCenter
                text: AppText.bilingual("正在生成可校验的通用 ZIP，请不要退出应用。",
                                        "Creating a verifiable universal ZIP. Keep the app open.")
                font: Theme.caption
                color: Theme.secondaryText
            }
        }
    }
}
