import QtQuick
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The chosen character introduces itself on a poster.
WelcomeTourWindow {
    id: window

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    readonly property bool isIrvessa: model.persona.selectedPersona === "irvessa"
    property bool isRead: false

    title: AppText.bilingual("认识岚序", "Meet Pemble")
    fullSize: Qt.size(1120, 1120 * 992 / 1586)
    // The button has the keyboard, and a picture never gets it. Once each time that it opens, and not before it is in
    // front: that would silence the reader.
    onVisibleChanged: if (!visible) isRead = false
    onActiveChanged: {
        if (!active || isRead) return
        isRead = true
        ScreenReader.say(poster.Accessible.name)
    }

    OrvelWindowPresentationObserver {
        target: window
        onIsPresentedChanged: window.navigation.isIntroductionPresented = isPresented
    }

    Rectangle {
        anchors.fill: parent
        color: window.isIrvessa ? Qt.rgba(0.34, 0.16, 0.22, 1) : Qt.rgba(0.075, 0.165, 0.255, 1)
        Keys.onEscapePressed: window.close()

        Image {
            id: poster

            anchors.fill: parent
            source: CharacterArtwork.source("OrvelIntroductionPosterV5")
            sourceSize.width: Math.ceil(width * Screen.devicePixelRatio)
            fillMode: Image.PreserveAspectCrop  // its height is a fraction of a pixel off
            Accessible.role: Accessible.Graphic
            Accessible.name: window.isIrvessa
                ? AppText.bilingual("苓舟介绍海报。苓舟是一名刚毕业的 AI 实习生和 AI 栖递员，性格呆萌、勤奋、踏实。像平时一样演示一项重复工作并边做边讲，结束后给工作取名；苓舟会整理成 ZIP 工作包和一条开工说明。发送前仍由你确认。",
                                    "Introduction poster for Irvessa, a new-graduate AI intern and AI dispatcher who is sweet, diligent, and grounded. Demonstrate a recurring job while explaining it, then give it a name. Irvessa prepares a ZIP work bundle and a start-work request; you still confirm before sending.")
                : AppText.bilingual("岚序介绍海报。岚序是一名刚毕业的 AI 实习生和 AI 栖递员，性格呆呆的但很认真，坚韧、不轻易放弃。基础、重复的活儿可以交给他：像平时一样演示一遍并边做边讲，结束后给工作取名；岚序会整成 ZIP 工作包和一条开工说明。发送前仍由你确认。",
                                    "Introduction poster for Pemble, a new-graduate AI intern and AI dispatcher who is a little slow but diligent and resilient. Demonstrate a recurring job while explaining it, then give it a name. Pemble prepares a ZIP work bundle and a start-work request; you still confirm before sending.")
        }
        IrvessaIntroductionCopy {
            x: 0.745 * parent.width - width / 2
            y: 0.45 * parent.height - height / 2
            width: 0.46 * parent.width
            posterHeight: parent.height
            visible: window.isIrvessa
        }
        WelcomeTourDragArea {
            anchors.fill: parent
            window: window
        }
        WelcomeActionButton {
            anchors.right: parent.right
            anchors.bottom: parent.bottom
            anchors.margins: 24
            text: AppText.bilingual("我知道了", "Got it")
            tint: window.isIrvessa ? Qt.rgba(0.67, 0.31, 0.4, 1) : Qt.rgba(0.075, 0.2, 0.34, 1)
            highlighted: true
            focus: true
            onClicked: window.close()
        }
    }
}
