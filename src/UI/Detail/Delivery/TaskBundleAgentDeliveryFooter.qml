import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The bar below a task from which it is handed to an agent.
Rectangle {
    id: footer

    required property AppModel model
    required property var taskID
    /// What the page knows of the task
    property bool isContentReady: true
    property bool requiresNoNarrationConfirmation: false
    property bool hasNarration: false
    property bool hasTranscriptionFailure: false
    property bool lacksSpeechModel: false
    property bool isNarrationLost: false
    property bool isNarrationUncertain: false
    property bool hasUnsavedChanges: false
    /// They are offered at the top of the page, neither taken up nor discarded yet.
    property bool hasEarlierChanges: false
    property bool isBusy: false
    /// The user has just saved what the page shows
    property bool isSaved: false
    property string unavailableReason

    readonly property DeliveryFlow delivery: model.delivery
    readonly property bool concernsTask: delivery.state.taskID === taskID
    readonly property bool isReplaced: concernsTask && delivery.state.isReplaced
    readonly property bool isSourceChanged: concernsTask && delivery.state.isSourceChanged
    readonly property bool isBlocked: !isContentReady || hasUnsavedChanges || hasEarlierChanges || isBusy
    readonly property bool canCopy: !isBlocked && !isSourceChanged
    readonly property string blockingReason: {
        if (hasUnsavedChanges) {
            return AppText.bilingual("先保存改动，再交给 AI。保存会生成新版本，原版本保留。",
                "Save your changes before handing this to AI. The original version is kept.")
        }
        if (hasEarlierChanges) {
            return AppText.bilingual("先在页面上方继续或放弃上次的改动，再交给 AI。",
                "Continue or discard your earlier changes at the top of the page before handing this to AI.")
        }
        if (isBusy) {
            return AppText.bilingual("当前内容处理完成后，就可以交给 AI。",
                                     "You can hand this to AI when the current work finishes.")
        }
        if (isContentReady) return ""
        return unavailableReason
            || AppText.bilingual("工作包还未准备好，请先补齐上方内容。",
                                 "The work bundle is not ready. Complete the items above first.")
    }
    /// Why there is nothing that the user wants in their own words, although they have spoken
    readonly property string narrationLoss: {
        if (hasNarration) {
            return AppText.bilingual("录制时电脑在播放声音，听到的话可能不是你说的，所以没有当作你的要求。",
                "This computer played sound while you recorded, so what was heard may not be your words and is not "
                + "taken for them.")
        }
        if (isNarrationLost) {
            return AppText.bilingual("讲解的声音文件已丢失或损坏，没能转成文字。",
                "The sound file of your narration is missing or damaged, so it could not be turned into text.")
        }
        if (lacksSpeechModel) {
            return AppText.bilingual("讲解没能转成文字：这台电脑没有这种语言的语音模型。",
                "Your narration could not be turned into text: this computer has no speech model for its language.")
        }
        if (!hasTranscriptionFailure) return ""
        return AppText.bilingual("讲解还没有转成文字，任务就已生成。",
                                 "The task was made before your narration was turned into text.")
    }

    property bool isComplete: false

    function report() {
        if (isComplete) delivery.updateDeliveryAvailability(taskID, isBlocked)
    }

    implicitHeight: rows.implicitHeight + 32
    color: Theme.sidebar
    Component.onCompleted: isComplete = true
    onIsCompleteChanged: report()
    onIsBlockedChanged: report()
    onTaskIDChanged: report()
    Component.onDestruction: {
        delivery.updateDeliveryAvailability(taskID, false)
        if (delivery.isDispatching) delivery.cancelManualDelivery(taskID)
    }

    NoNarrationCopyConfirmation {
        delivery: footer.delivery
        narrationLoss: footer.narrationLoss
    }
    SpeechModelQuestion {
        id: speechModel

        model: footer.model
        isFirst: footer.lacksSpeechModel
    }
    Rectangle {
        width: parent.width
        height: 1
        color: Theme.separator
    }
    ColumnLayout {
        id: rows

        x: Math.max(28, (parent.width - 1120) / 2)  // as the page above it
        y: 16
        width: parent.width - 2 * x
        spacing: 12

        RowLayout {
            spacing: 12
            visible: message.text

            StatusMessage {
                id: message

                readonly property bool tellsOfSaving: footer.isSaved && !footer.isContentReady && !footer.hasUnsavedChanges
                                                      && !footer.hasEarlierChanges && !footer.isBusy

                Layout.fillWidth: true
                // The keyboard passes over the buttons that can't be used, and nothing there would say why.
                isNews: footer.hasUnsavedChanges || !footer.blockingReason
                        || tellsOfSaving
                followsTyping: footer.hasUnsavedChanges
                hint: footer.hasUnsavedChanges ? AppText.bilingual("按 ⌘S 保存。", "Press ⌘S to save.")
                    : tellsOfSaving ? AppText.bilingual("改动已保存。", "Changes saved.") : ""
                symbol: footer.blockingReason ? "info.circle"
                      : footer.isReplaced ? "doc.on.clipboard"
                      : footer.isSourceChanged ? "exclamationmark.triangle" : ""
                color: !footer.blockingReason && footer.isSourceChanged ? Theme.orange : Theme.secondaryText
                text: {
                    if (footer.blockingReason) return footer.blockingReason
                    if (footer.isReplaced) {
                        return AppText.bilingual("剪贴板已被其他内容替换", "The clipboard now contains something else")
                    }
                    if (footer.isSourceChanged) {
                        return AppText.bilingual("工作包文件已变化，请重新打开并检查后再交付。",
                            "The work bundle file changed. Reopen and check it before handing it off.")
                    }
                    return footer.delivery.dispatchMessage
                }
            }
            Button {
                text: AppText.bilingual("重新复制", "Copy Again")
                isBusy: footer.delivery.isDispatching
                visible: !footer.blockingReason && footer.isReplaced
                onClicked: footer.delivery.copyDispatchRequest(footer.taskID)
            }
        }
        // What is doubtful stays so, whatever else there is to say
        RowLayout {
            spacing: 12
            visible: warning.text

            StatusMessage {
                id: warning

                Layout.fillWidth: true
                isNews: false
                symbol: "info.circle"
                text: {
                    if (footer.blockingReason || footer.isReplaced || footer.isSourceChanged) return ""
                    if (footer.isNarrationUncertain) {
                        return AppText.bilingual("讲解有很多地方可能听错了。请对照录音，检查任务、步骤和讲解原文。",
                            "Much of your narration may have been misheard. Compare the task, its steps and the original "
                            + "narration with the recording.")
                    }
                    if (!footer.requiresNoNarrationConfirmation) return ""
                    if (footer.narrationLoss) {
                        return AppText.bilingual("%1请在上方写下任务和步骤；已录下的材料仍可复制。",
                            "%1 Write the task and its steps above. You can still copy the captured materials.",
                            [footer.narrationLoss])
                    }
                    return AppText.bilingual("没有录到有效语音，仍可复制已有录屏材料。",
                                             "No usable speech was recorded. You can still copy the captured materials.")
                }
            }
            Button {
                text: speechModel.isFirst ? AppText.bilingual("添加语音模型…", "Add Speech Model…")
                                          : AppText.bilingual("改进语音识别…", "Improve Speech Recognition…")
                visible: footer.lacksSpeechModel || footer.isNarrationUncertain
                onClicked: speechModel.open()
            }
        }
        Flow {
            Layout.fillWidth: true
            spacing: 10

            Repeater {
                id: agentButtons

                model: footer.model.agents.all

                DeliveryButton {
                    required property var modelData

                    text: AppText.bilingual("复制并打开 %1", "Copy and Open %1", [modelData.name])
                    enabled: footer.canCopy
                    isBusy: footer.delivery.isDispatching
                    Accessible.description: AppText.bilingual(
                        "复制开工说明并打开应用，随后由你按 Command V 粘贴；不会自动发送。",
                        "Copies the note and opens the app. You press Command V to paste; nothing is sent automatically.")
                    onClicked: footer.delivery.beginManualDelivery(footer.taskID, modelData.id)

                    AgentIcon {
                        icon: modelData.icon
                        color: Theme.textOnColor
                    }
                }
            }
            DeliveryButton {
                id: copyOnly

                text: AppText.bilingual("仅复制", "Copy Only")
                enabled: footer.canCopy
                isBusy: footer.delivery.isDispatching
                Accessible.description: AppText.bilingual("仅复制开工说明和工作包路径，留在当前页面。",
                    "Copies the start-work note and work bundle path while staying on this page.")
                onClicked: footer.delivery.copyDispatchRequest(footer.taskID)

                Rectangle {
                    anchors.centerIn: parent
                    width: 24
                    height: 24
                    radius: 5
                    color: Theme.textOnColor

                    Icon {
                        anchors.centerIn: parent
                        width: 14
                        height: 14
                        name: "doc.on.doc"
                        color: Theme.accent
                    }
                }
            }
            AddAgentButton {
                height: copyOnly.height
                text: AppText.bilingual("添加应用", "Add App")
                enabled: !footer.delivery.isDispatching
                visible: footer.model.agents.all.length === 0
                agents: footer.model.agents

                // The first agent comes in the place of this button. Return has chosen it, and hands nothing over yet.
                Connections {
                    target: footer.model.agents
                    function onAdded() {
                        if (!footer.visible) return
                        UserHands.dropKeysInFlight()
                        Qt.callLater(() => agentButtons.itemAt(0)?.forceActiveFocus(Qt.TabFocusReason))
                    }
                }
            }
        }
        Label {
            Layout.fillWidth: true
            text: AppText.bilingual("没有检测到桌面 AI。可添加应用，或复制后自行粘贴。",
                                    "No desktop AI was found. Add an app, or copy the note and paste it yourself.")
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
            visible: footer.model.agents.all.length === 0
            // One thing after the other: first what keeps the task from being copied. The buttons keep their place.
            opacity: footer.blockingReason ? 0 : 1
            Accessible.ignored: footer.blockingReason
        }
        RowLayout {
            spacing: 10
            visible: footer.delivery.isDispatching

            BusyIndicator {
                implicitWidth: 16
                implicitHeight: 16
            }
            Label {
                Layout.fillWidth: true
                text: AppText.bilingual("正在检查工作包…", "Checking the work bundle…")
                font: Theme.callout
                elide: Text.ElideRight
            }
            Button {
                text: AppText.bilingual("取消", "Cancel")
                onClicked: footer.delivery.cancelManualDelivery(footer.taskID)
            }
        }
    }
}
