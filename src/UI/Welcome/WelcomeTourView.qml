import QtQuick
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The first meeting: the character greets the user, explains itself on a whiteboard, and asks for what a recording
/// needs. All of it is laid out for one size and scaled as a whole.
WelcomeTourWindow {
    id: window

    required property AppModel model
    readonly property WelcomeTour tour: model.welcomeTour
    readonly property PermissionSetup permissions: model.permissions
    readonly property bool isIntroducing: tour.step === WelcomeTour.Introduction
    readonly property bool isAskingForPermissions: tour.step === WelcomeTour.Permissions
    property bool isBoardVisible: isAskingForPermissions
    readonly property int missingPermission:
        permissions.screenRecording !== PermissionSetup.Granted ? PermissionSetup.ScreenRecording
        : permissions.microphone !== PermissionSetup.Granted ? PermissionSetup.Microphone
        : permissions.accessibility !== PermissionSetup.Granted ? PermissionSetup.Accessibility : -1

    title: AppText.bilingual("第一次见面", "First Meeting")
    fullSize: Qt.size(1180, 650)

    onIsAskingForPermissionsChanged: if (isAskingForPermissions) permissions.refresh()
    // The user may come back from where something was changed.
    onActiveChanged: if (active && isAskingForPermissions) permissions.refresh()

    Timer {
        interval: 1200
        running: window.visible && window.isIntroducing && !window.isBoardVisible
        onTriggered: window.isBoardVisible = true
    }

    Rectangle {
        anchors.fill: parent
        visible: !window.blends
        border.color: "#9db2cc"
        gradient: Gradient {
            GradientStop {
                position: 0
                color: "#f1f6fc"
            }
            GradientStop {
                position: 1
                color: "#c9dbf0"
            }
        }
    }
    WelcomeTourDragArea {
        anchors.fill: parent
        window: window
    }
    FocusScope {
        id: canvas

        readonly property real pixelScale: scale * Screen.devicePixelRatio

        anchors.centerIn: parent
        width: 1180
        height: 650
        scale: Math.min(parent.width / width, parent.height / height)
        focus: true
        opacity: window.tour.step === WelcomeTour.None ? 0 : 1
        enabled: opacity > 0
        // When no button has the keyboard
        Keys.onReturnPressed: event => actions.pressDefault(event)
        Keys.onEnterPressed: event => actions.pressDefault(event)

        WelcomeTourCharacter {
            id: character

            y: 77.5
            width: 354
            height: 560
            window: window
            isPointing: window.isAskingForPermissions
            pointingOffset: (window.model.persona.selectedPersona === "irvessa" ? 86 : 90) / 1024
            isAside: window.isBoardVisible
            pixelScale: canvas.pixelScale
        }
        WelcomeGreeting {
            x: Math.min(character.x + 0.98 * character.width, canvas.width - 150) - width / 2
            y: 110.5 - height / 2
            opacity: window.isBoardVisible ? 0 : 1

            Behavior on opacity {
                NumberAnimation {
                    duration: 340
                    easing.type: Easing.OutQuad
                }
            }
        }
        Item {
            id: board

            readonly property bool isShown: window.isBoardVisible

            width: canvas.width
            height: canvas.height
            opacity: isShown ? 1 : 0
            visible: opacity > 0
            x: isShown ? 0 : 34

            Behavior on opacity {
                enabled: !DesktopAppearance.reducesMotion
                NumberAnimation {
                    duration: 340
                    easing.type: Easing.OutQuad
                }
            }
            Behavior on x {
                enabled: !DesktopAppearance.reducesMotion
                NumberAnimation {
                    duration: 340
                    easing.type: Easing.OutQuad
                }
            }

            WelcomeWhiteboardShell {
                x: 407.1
                y: 65
                width: 767
                height: 533
                pixelScale: canvas.pixelScale

                WelcomeIntroductionPage {
                    anchors.fill: parent
                    visible: window.isIntroducing
                    onVisibleChanged: if (visible) ScreenReader.say(summary)
                }
                WelcomePermissionsPage {
                    anchors.fill: parent
                    permissions: window.permissions
                    notices: window.model.notices
                    lacksSpeech: window.model.runtimeResources.lacksSpeech
                    current: window.missingPermission
                    visible: window.isAskingForPermissions
                    onVisibleChanged: if (visible) ScreenReader.say(summary)
                }
            }
            // On a ground of its own, because it follows the desktop's colours
            Rectangle {
                x: 499.14
                y: 470 - height / 2
                width: 582.92
                height: progress.implicitHeight + 16
                radius: 10
                color: Theme.background
                visible: progress.isNeeded

                RuntimeResourceProgressView {
                    id: progress

                    anchors.fill: parent
                    anchors.margins: 8
                    resources: window.model.runtimeResources
                }
            }
            WelcomeTourActions {
                id: actions

                x: 499.14
                y: 519  // on the board, clear of its frame
                width: 582.92
                height: 52
                tour: window.tour
                permissions: window.permissions
                missingPermission: window.missingPermission
            }
        }
    }
}
