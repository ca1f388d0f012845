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
    onFrameSwapped: {
        title = pageTitle
        // Nobody waits for these to see the tasks. A failure may be why there are none to see.
        if (!sheets.item && (workbench.active || model.notices.isShown)) Qt.callLater(sheets.load)
    }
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

    Loader {
        id: sheets

        // By its address, as it is needed only later
        function load() {
            if (!item) setSource("TaskLibrarySheets.qml", {model: window.model})
        }
    }
}
