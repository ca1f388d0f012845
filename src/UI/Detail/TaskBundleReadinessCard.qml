import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// What the user has to do before the task can be handed over. There only when it is something.
TintedCard {
    id: card

    required property AppModel model
    required property TaskBundleDetailViewModel viewModel
    readonly property var delivery: model.delivery.state
    /// What was found last. It stays while the task, or the next version of it, is being checked.
    property var readiness: viewModel.readiness(delivery)

    signal repairRequested(bool isAboutSteps)

    function look() {
        const found = viewModel.readiness(delivery)
        if (found.title || (delivery.taskID === viewModel.taskID && !delivery.isVerifying)) readiness = found
    }

    Component.onCompleted: readiness = viewModel.readiness(delivery)  // from now on not by itself
    onDeliveryChanged: look()
    tint: readiness.isFailure ? Theme.red : Theme.orange
    symbol: readiness.symbol
    title: readiness.title
    message: readiness.message
    visible: title

    Repeater {
        model: card.readiness.issues

        RowLayout {
            id: issue

            required property var modelData
            readonly property bool isAboutSteps: modelData.isAboutSteps

            spacing: 10

            Icon {
                implicitWidth: 5
                implicitHeight: 5
                name: "circle.fill"
                color: card.tint
            }
            Label {
                Layout.fillWidth: true
                text: issue.modelData.summary
                font: Theme.caption
                color: Theme.secondaryText
                wrapMode: Text.Wrap
            }
            Button {
                text: issue.isAboutSteps ? AppText.bilingual("补操作步骤", "Complete Work Steps")
                                         : AppText.bilingual("补任务说明", "Complete Task Description")
                Accessible.description: issue.isAboutSteps
                    ? AppText.bilingual("滚动到岚序记录的步骤编辑区", "Scrolls to the recorded-steps editor")
                    : AppText.bilingual("滚动到岚序理解的任务编辑区", "Scrolls to the task-description editor")
                flat: true
                foreground: Theme.accent
                enabled: !card.viewModel.changes.obstacles.change
                         && (issue.isAboutSteps ? card.viewModel.canEditWorkflow : card.viewModel.canEditTask)
                visible: issue.modelData.canBeRepaired
                onClicked: card.repairRequested(issue.isAboutSteps)
            }
        }
    }
    Button {
        Layout.topMargin: 8
        text: AppText.bilingual("现在命名", "Name Now")
        highlighted: true
        enabled: !card.viewModel.changes.obstacles.renaming
        visible: card.readiness.needsName
        onClicked: card.model.revisions.beginRenameSelectedTask()
    }
    Button {
        Layout.topMargin: 8
        text: card.readiness.isFromElsewhere ? AppText.bilingual("保存为自己的版本", "Save My Own Version")
                                             : AppText.bilingual("升级工作包格式", "Upgrade Work Bundle Format")
        icon.name: "arrow.up.doc"
        highlighted: true
        enabled: !card.viewModel.changes.obstacles.upgrade
        visible: card.readiness.needsUpgrade
        onClicked: card.viewModel.changes.upgrade()
    }
    Button {
        Layout.topMargin: 8
        text: AppText.bilingual("重新打开", "Reopen")
        highlighted: true
        visible: card.readiness.needsAnotherLook
        onClicked: card.model.selection.chooseOnly(card.viewModel.taskID)
    }
}
