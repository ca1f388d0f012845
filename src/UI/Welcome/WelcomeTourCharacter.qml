import QtQuick
import Brivanta.Style
import Brivanta.UI

/// The character, by which the window can be moved. It stands in the middle, or makes room for the whiteboard.
Item {
    id: character

    required property WelcomeTourWindow window
    required property bool isPointing
    required property bool isAside
    /// To the right, in widths: the arm that points needs room in the picture
    property real pointingOffset: 0
    property real pixelScale: 1

    /// Seconds since it left the middle
    property real time: isAside ? 1.2 : 0

    x: 17.7 + (413 - 17.7) * springAt(time)
    activeFocusOnTab: true
    Accessible.role: Accessible.Grouping
    Accessible.name: AppText.bilingual("移动欢迎窗口", "Move welcome window")
    Accessible.description: AppText.bilingual("按住人物拖动，或使用移动操作。", "Drag the character, or use the move actions.")
    Accessible.onScrollLeftAction: window.moveBy(-80, 0)
    Accessible.onScrollRightAction: window.moveBy(80, 0)
    Accessible.onScrollUpAction: window.moveBy(0, -80)
    Accessible.onScrollDownAction: window.moveBy(0, 80)
    Keys.onLeftPressed: window.moveBy(-80, 0)
    Keys.onRightPressed: window.moveBy(80, 0)
    Keys.onUpPressed: window.moveBy(0, -80)
    Keys.onDownPressed: window.moveBy(0, 80)

    /// What is left of the way, for a spring that swings back once every 0.62 seconds and is almost fully damped
    function springAt(time: real): real {
        const damping = 0.86
        const speed = 2 * Math.PI / 0.62
        const swing = speed * Math.sqrt(1 - damping * damping)
        return Math.exp(-damping * speed * time)
                * (Math.cos(swing * time) + damping * speed / swing * Math.sin(swing * time))
    }

    Behavior on time {
        enabled: !DesktopAppearance.reducesMotion
        NumberAnimation {
            duration: 1200
        }
    }

    Repeater {
        model: [{name: "OrvelCompanion", isPointing: false}, {name: "OrvelFirstMeetingPointing", isPointing: true}]

        Image {
            required property var modelData

            x: modelData.isPointing ? character.width * character.pointingOffset : 0
            width: character.width
            height: character.height
            source: CharacterArtwork.source(modelData.name).toString() || CharacterArtwork.source("OrvelCompanion")
            sourceSize.height: Math.ceil(height * character.pixelScale)
            asynchronous: character.isPointing !== modelData.isPointing // it will be seen later
            fillMode: Image.PreserveAspectFit
            opacity: character.isPointing === modelData.isPointing ? 1 : 0

            Behavior on opacity {
                NumberAnimation {
                    duration: 220
                    easing.type: Easing.InOutQuad
                }
            }
        }
    }
    Icon {
        anchors.fill: parent
        anchors.margins: 80
        name: "person.fill"
        color: "#802f62d4"
        visible: !CharacterArtwork.source("OrvelCompanion").toString()
    }
    Rectangle {
        anchors.fill: parent
        radius: 24
        color: "transparent"
        border.color: WelcomeBoardPalette.markerBlue
        border.width: 2
        visible: character.activeFocus
    }
    WelcomeTourDragArea {
        anchors.fill: parent
        window: character.window
        cursorShape: pressed ? Qt.ClosedHandCursor : Qt.OpenHandCursor
    }
}
