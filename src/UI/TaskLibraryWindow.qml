import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The main window: the workbench, and in front of it what asks for an answer.
ApplicationWindow {
    id: window

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    readonly property bool isShowingSettings: navigation.route === OrvelWorkbenchNavigation.Settings
    readonly property string pageTitle: (isShowingSettings ? navigation.title(navigation.settingsSection)
                                                           : AppText.bilingual("工作包", "Work Bundles"))
                                        + " — " + model.personaName

    // Meanwhile the user may have installed one.
    onActiveChanged: if (active) model.agents.refresh()

    // Not before the page: GNOME draws the frame anew for it, and may miss what the window draws meanwhile.
    onFrameSwapped: title = pageTitle
    Component.onCompleted: title = pageTitle

    width: 1280
    height: 760
    minimumWidth: 1080
    minimumHeight: 640

    OrvelWindowPresentationObserver {
        target: window
        onIsPresentedChanged: window.navigation.isWorkbenchPresented = isPresented
    }
    menuBar: AppCommands {
        model: window.model
        navigation: window.navigation
        enabled: window.sheetCount === 0
        onClosed: window.close()
    }

    InitialPresentationView {
        anchors.fill: parent
        visible: !workbench.active
    }
    Loader {
        id: workbench

        anchors.fill: parent
        active: window.model.hasResolvedInitialPresentation
        enabled: !window.model.activity.isTerminating
        focus: true

        sourceComponent: WorkbenchView {
            model: window.model
            navigation: window.navigation
        }
    }

    Popup {
        name: nameView.title
        isWanted: window.model.activity.isAwaitingTaskName
        isCalled: window.model.naming.isCalled
        modal: true
        focus: true
        closePolicy: Popup.NoAutoClose
        enabled: !window.model.activity.isTerminating

        contentItem: NewTaskNameView {
            id: nameView

            model: window.model
        }
    }
    RenameTaskView {
        model: window.model
    }
    MoveToTrashDialog {
        model: window.model
    }
    AIDataSharingQuestion {
        consent: window.model.aiDataSharingConsent
    }
    UpdateReminder {
        model: window.model
    }
    UpdateDialog {
        updates: window.model.updateService
    }
    NoticeAlert {
        notices: window.model.notices
    }
}
