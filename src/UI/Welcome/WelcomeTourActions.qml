import QtQuick
import QtQuick.Layouts
import Brivanta.App
import Brivanta.UI

/// What the user can do on the present page of the first meeting. The first button is what Return presses.
RowLayout {
    id: actions

    required property WelcomeTour tour
    required property PermissionSetup permissions
    required property int missingPermission     ///< PermissionSetup.AppPermissionKind, or -1
    readonly property bool isIntroducing: tour.step === WelcomeTour.Introduction
    readonly property bool isComplete: missingPermission < 0
    readonly property string missingTitle:
        missingPermission === PermissionSetup.ScreenRecording ? AppText.bilingual("屏幕录制", "Screen Recording")
        : missingPermission === PermissionSetup.Microphone ? AppText.bilingual("麦克风", "Microphone")
        : AppText.bilingual("辅助功能", "Accessibility")
    readonly property bool isUnavailable:
        [permissions.screenRecording, permissions.microphone, permissions.accessibility][missingPermission]
            === PermissionSetup.Unavailable

    readonly property var buttons: [introduction, setup, later, finish]
    readonly property Item mainButton: buttons.find(button => button.visible && button.highlighted) ?? null

    readonly property bool isMainButtonReady: mainButton?.enabled ?? false
    property bool isKeyboardDue: false

    // A screen reader hears of a button that gets the keyboard when it is there and can be used, not before. A page
    // first looks at what has changed.
    onMainButtonChanged: {
        for (const button of buttons) button.focus = false
        isKeyboardDue = true
        Qt.callLater(giveKeyboard)
    }
    onIsMainButtonReadyChanged: Qt.callLater(giveKeyboard)

    function giveKeyboard() {
        if (!isKeyboardDue || !isMainButtonReady) return
        isKeyboardDue = false
        mainButton.forceActiveFocus()
    }

    /// Once for each press: a key that is held would run through all pages.
    function pressDefault(event: KeyEvent) {
        if (!event.isAutoRepeat && mainButton && mainButton.enabled) mainButton.clicked()
    }

    spacing: 12

    WelcomeActionButton {
        id: introduction

        Layout.fillWidth: true
        text: AppText.bilingual("很高兴认识你，岚序", "Nice to meet you, Pemble")
        highlighted: true
        visible: actions.isIntroducing
        onClicked: actions.tour.advanceWelcomeTourToPermissions()
    }
    WelcomeActionButton {
        id: setup

        Layout.fillWidth: true
        text: actions.permissions.isRequestingPermission ? AppText.bilingual("正在请求权限…", "Requesting permission…")
              : !actions.permissions.canRefresh ? AppText.bilingual("正在检查…", "Checking…")
              : actions.isUnavailable ? AppText.bilingual("重新检查「%1」", "Recheck %1", [actions.missingTitle])
              : AppText.bilingual("准备「%1」", "Set Up %1", [actions.missingTitle])
        highlighted: true
        isBusy: !actions.permissions.canRefresh
        enabled: actions.permissions.canRefresh
        // Where the session is in the way, there is nothing that asking again could change.
        visible: !actions.isIntroducing && !actions.isComplete && !actions.permissions.sessionObstacle
        onClicked: actions.permissions.requestPermission(actions.missingPermission)
    }
    WelcomeActionButton {
        id: later

        Layout.fillWidth: highlighted
        text: AppText.bilingual("稍后设置，先看看", "Set Up Later and Explore")
        size: highlighted ? 16 : 14
        highlighted: actions.permissions.sessionObstacle
        enabled: !actions.tour.isCompleting && actions.permissions.canRefresh
        visible: !actions.isIntroducing && !actions.isComplete
        Accessible.description: AppText.bilingual("进入工作台；开始录制时仍需开启 %1 项必要权限。",
                                                  "Opens the workbench. Recording still requires all %1 required permissions.", [3])
        onClicked: actions.tour.deferWelcomeTourPermissionSetup()
    }
    WelcomeActionButton {
        id: finish

        Layout.fillWidth: true
        text: actions.tour.isCompleting ? AppText.bilingual("正在检查…", "Checking…")
                                        : AppText.bilingual("都准备好了，开始吧", "Everything is ready — let’s start")
        highlighted: true
        tint: WelcomeBoardPalette.readyGreen
        enabled: !actions.tour.isCompleting && actions.permissions.canRefresh
        visible: !actions.isIntroducing && actions.isComplete
        onClicked: actions.tour.completeWelcomeTourAfterPermissionRefresh()
    }
}
