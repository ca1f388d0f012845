import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Something must wait for the changes on the page: asks what shall become of them, and then it goes on.
Question {
    id: question

    required property Notices notices
    required property OrvelWorkbenchNavigation navigation
    required property DetailPane pane
    readonly property TaskBundleChanges changes: pane.task ? pane.task.changes : null
    /// Why the changes can't be saved, or could not be just now. Then they can stay on the disk, if they are there.
    readonly property string obstacle: !changes || !changes.hasUnsavedChanges ? ""
        : changes.obstacles.saving || (changes.keepErrorMessage ? "" : changes.saveErrorMessage)

    /// The user wants to write on.
    signal writingGoesOn

    title: notices.title
    message: [notices.message, obstacle].filter(text => text).join("\n\n")
    isWanted: notices.isShown && notices.isAboutEdits
    isCalled: notices.isCalled
    onIsInFrontChanged: if (isInFront) UserHands.dropLettersInFlight()
    onClosed: {
        if (isWanted) notices.dismiss() // another message may have taken its place
        if (goOn.isChosen) writingGoesOn()
        goOn.isChosen = false
    }

    Button {
        id: goOn

        property bool isChosen: false

        text: AppText.bilingual("继续编辑", "Go On Editing")
        onClicked: {
            isChosen = true
            question.notices.dismiss()
            question.navigation.showBundles()
        }
    }
    Button {
        text: AppText.bilingual("放弃改动", "Discard Changes")
        isDestructive: true
        foreground: Theme.text
        enabled: question.changes && !question.changes.obstacles.discarding
        onClicked: question.pane.finishEdits(DetailPane.Discard)
    }
    Button {
        text: question.obstacle ? AppText.bilingual("留到以后", "Keep for Later")
                                : AppText.bilingual("保存改动", "Save Changes")
        highlighted: true
        focus: true
        onClicked: {
            question.navigation.showBundles()  // the page tells when they can't be saved
            question.pane.finishEdits(question.obstacle ? DetailPane.KeepForLater : DetailPane.Save)
        }
    }
}
