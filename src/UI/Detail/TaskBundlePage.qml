import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// What an agent is told by a work bundle: the words and steps, and beside or below them the pictures and sound. The
/// user corrects it here, saves it and hands it over.
FocusScope {
    id: view

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    required property TaskBundleDetailViewModel viewModel

    function repair(isAboutSteps: bool) {
        const editor = isAboutSteps ? texts.workflow : texts.taskInstruction
        page.centre(editor)
        editor.startWriting()
    }

    /// Where the user is, for the same page of another version. This one ends.
    function place(): var {
        const written = texts.handOn()
        return { top: page.contentY - page.gap, height: texts.mapToItem(null, 0, 0).y,
                 isAtSaving: view.activeFocus && header.isAtSaving,
                 isWriting: written.taskInstruction.isWriting || written.workflow.isWriting,
                 readiness: card.readiness, texts: written, pictures: screenshots.place() }
    }
    function goOnAt(place: var) {
        secrets.isKnown = true
        card.readiness = place.readiness
        card.look()
        texts.goOnAt(place.texts)
        screenshots.goOnAt(place.pictures)
        if (place.isAtSaving && !UserHands.isAtMouse()) header.goOn()
        page.arrive(place.top, texts, place.height)
    }

    // Only for who has clicked beside the controls. One that has just gone leaves the keyboard here as well, and Return
    // was meant for it. Nor does anybody end a note by a key that says nothing of it.
    Keys.onReturnPressed: event => {
        event.accepted = page.activeFocus && !viewModel.changes.isBusy && !viewModel.changes.obstacles.saving
        if (event.accepted) viewModel.changes.save()
    }

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        TaskBundleHeader {
            id: header

            Layout.fillWidth: true
            model: view.model
            viewModel: view.viewModel
        }
        ScrollingPage {
            id: page

            Layout.fillWidth: true
            Layout.fillHeight: true
            leavesGap: true

            EarlierChangesCard {
                width: parent.width
                changes: view.viewModel.changes
            }
            TaskBundleReadinessCard {
                id: card

                width: parent.width
                model: view.model
                viewModel: view.viewModel
                enabled: !view.viewModel.changes.isSaving
                onRepairRequested: isAboutSteps => view.repair(isAboutSteps)
            }
            TintedCard {
                width: parent.width
                tint: Theme.orange
                symbol: "lock.doc.fill"
                title: AppText.bilingual("可以查看，暂不能安全编辑", "View Only for This Bundle")
                message: view.viewModel.readOnlyReason
                visible: message
            }
            SecretsCard {
                id: secrets

                width: parent.width
                notice: view.viewModel.secretsNotice
            }
            TaskBundleMetrics {
                width: parent.width
                viewModel: view.viewModel
            }
            Grid {
                id: grid

                readonly property bool isWide: width >= 820

                width: parent.width
                columns: isWide ? 2 : 1
                columnSpacing: 36
                rowSpacing: 28

                TaskBundleTexts {
                    id: texts

                    width: grid.isWide ? Math.round(0.56 * (grid.width - grid.columnSpacing)) : grid.width
                    model: view.model
                    navigation: view.navigation
                    viewModel: view.viewModel
                }
                ColumnLayout {
                    width: grid.isWide ? grid.width - grid.columnSpacing - texts.width : grid.width
                    spacing: 28
                    // While the bundle is saved, only its texts go on
                    enabled: !view.viewModel.changes.isSaving

                    ScreenshotsSection {
                        id: screenshots

                        Layout.fillWidth: true
                        model: view.model
                        viewModel: view.viewModel
                        onComplained: message => page.present(message)
                    }
                    RecordingsSection {
                        Layout.fillWidth: true
                        viewModel: view.viewModel
                    }
                    SupplementsSection {
                        Layout.fillWidth: true
                        viewModel: view.viewModel
                        onEmptied: screenshots.takeKeyboard()
                    }
                }
            }
        }
        TaskBundleAgentDeliveryFooter {
            Layout.fillWidth: true
            model: view.model
            taskID: view.viewModel.taskID
            isContentReady: view.viewModel.isReadyForManualDelivery
            requiresNoNarrationConfirmation: view.viewModel.requiresNoNarrationConfirmation
            hasNarration: view.viewModel.originalNarration !== ""
            hasTranscriptionFailure: view.viewModel.hasTranscriptionFailure
            lacksSpeechModel: view.viewModel.lacksSpeechModel
            isNarrationLost: view.viewModel.isNarrationLost
            isNarrationUncertain: view.viewModel.isNarrationUncertain
            hasUnsavedChanges: view.viewModel.changes.hasUnsavedChanges
            // What can't be taken up any more keeps nobody from the task
            hasEarlierChanges: view.viewModel.changes.canTakeUpEarlierChanges
            isBusy: view.viewModel.changes.isBusy || !view.model.activity.canDeliverTasks
            isSaved: view.viewModel.changes.savedTitle
            unavailableReason: view.viewModel.unavailableReason
        }
    }
}
