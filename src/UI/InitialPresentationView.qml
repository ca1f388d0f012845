import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Fills the window until the task library is read. That is mostly too short to be seen, so it comes with a delay.
Item {
    Column {
        anchors.centerIn: parent
        spacing: 14
        opacity: 0

        SequentialAnimation on opacity {
            PauseAnimation {
                duration: 400
            }
            NumberAnimation {
                to: 1
                duration: 200
            }
        }

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 42
            height: 42
            name: "scope"
            color: Theme.accent
        }
        BusyIndicator {
            anchors.horizontalCenter: parent.horizontalCenter
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: AppText.bilingual("正在检查必要设置…", "Checking required setup…")
            font: Theme.headline
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: AppText.bilingual("确认权限和任务库状态后再进入。",
                                    "Confirming permissions and task-library state before continuing.")
            font: Theme.callout
            color: Theme.secondaryText
        }
    }
}
