import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// One task of the library.
Item {
    id: view

    required property AppModel model
    required property var task
    readonly property string displayedTask: visible && Window.visibility !== Window.Minimized ? task.id : ""

    signal displayed

    onDisplayedTaskChanged: if (displayedTask) displayed()

    ColumnLayout {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 40
        width: Math.min(560, parent.width - 56)
        spacing: 24

        RowLayout {
            spacing: 16

            Rectangle {
                Layout.alignment: Qt.AlignTop
                implicitWidth: 52
                implicitHeight: 52
                radius: 12
                color: Qt.alpha(Theme.accent, 0.12)

                Icon {
                    anchors.centerIn: parent
                    width: 26
                    height: 26
                    name: "shippingbox"
                    color: Theme.accent
                }
            }
            ColumnLayout {
                spacing: 4

                Label {
                    Layout.fillWidth: true
                    text: view.task.title
                    font: Theme.title2
                    wrapMode: Text.Wrap
                    maximumLineCount: 4
                    elide: Text.ElideRight
                    Accessible.role: Accessible.Heading
                }
                Label {
                    text: view.task.date
                    color: Theme.secondaryText
                }
            }
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: facts.implicitHeight + 2 * facts.y
            radius: 12
            color: Theme.sidebar

            ColumnLayout {
                id: facts

                x: 18
                y: 8
                width: parent.width - 2 * x
                spacing: 0

                TaskFact {
                    symbol: "clock"
                    name: AppText.bilingual("演示时长", "Length")
                    value: view.task.length
                }
                TaskFact {
                    symbol: "doc.zipper"
                    name: AppText.bilingual("文件大小", "File Size")
                    value: view.task.size
                }
                TaskFact {
                    symbol: view.task.isComplete ? "checkmark.circle" : "exclamationmark.triangle"
                    tint: view.task.isComplete ? Theme.green : Theme.orange
                    name: AppText.bilingual("录制内容", "Recording")
                    value: view.task.completeness
                    isLast: true
                }
            }
        }
        Button {
            text: AppText.bilingual("在文件管理器中显示", "Show in File Manager")
            icon.name: "arrow.up.forward.app"
            onClicked: view.model.library.revealTask(view.task.id)
        }
    }
    TaskBundleAgentDeliveryFooter {
        anchors.bottom: parent.bottom
        width: parent.width
        model: view.model
        taskID: view.task.id
        isContentReady: !view.model.delivery.unavailableReason
        requiresNoNarrationConfirmation: view.model.delivery.requiresNoNarrationConfirmation
        isBusy: !view.model.activity.canDeliverTasks
        unavailableReason: view.model.delivery.unavailableReason
    }
}
