import QtQuick
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The character beside the workbench, and what it has to say at this moment: a narrow strip for the sidebar, or a
/// banner for the page of the settings.
Item {
    id: view

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    property bool isBanner: false
    /// Without it there is only what the character says.
    property bool hasArtwork: true
    property real largestBannerWidth: 220
    readonly property var moment: presence.moment
    readonly property url artwork: hasArtwork ? firstArtwork(moment.assetCandidates) : ""

    signal requiredSetupRequested()

    function firstArtwork(names): url {
        for (let i = 0; i < names.length; ++i) {
            const url = CharacterArtwork.source(names[i])
            if (url.toString()) return url
        }
        return CharacterArtwork.source("OrvelCompanion")
    }

    implicitHeight: isBanner ? Math.max(character.bannerHeight, bubble.y + bubble.height) + 12
                             : Math.max(hasArtwork ? 164 : 0, bubble.height + 30)
    Accessible.role: Accessible.Grouping
    Accessible.name: moment.accessibilityLabel

    WorkbenchPresence {
        id: presence

        app: view.model
        navigation: view.navigation
    }
    Rectangle {
        anchors.fill: parent
        visible: !view.isBanner
        gradient: Gradient {
            GradientStop { position: 0; color: Qt.alpha(Theme.accent, 0) }
            GradientStop { position: 0.5; color: Qt.alpha(Theme.accent, 0) }
            GradientStop { position: 1; color: Qt.alpha(Theme.accent, 0.055) }
        }
    }
    // Unpacks the next picture beside the interface. The last one stays until then, so that the character doesn't blink.
    Image {
        id: next

        function show() {
            if (status === Image.Error) character.source = CharacterArtwork.source("OrvelCompanion")
            else if (status !== Image.Loading) character.source = source
        }

        visible: false
        asynchronous: true
        source: view.artwork
        // All this as below, so that the same picture is taken there
        sourceSize: character.pictureSize
        fillMode: character.fillMode
        onStatusChanged: show()
        onSourceChanged: Qt.callLater(show)  // the status stays when it is unpacked already
    }
    Image {
        id: character

        readonly property real bannerWidth: Math.min(0.42 * Math.min(view.width, 600), view.largestBannerWidth)
        readonly property real bannerHeight: 240 * bannerWidth / 220
        readonly property size pictureSize: Qt.size(2 * width, 0)

        x: view.isBanner ? 0 : 10
        y: view.isBanner ? 2 : view.height - height
        width: !view.artwork.toString() ? 0 : view.isBanner ? bannerWidth : 116
        height: view.isBanner ? bannerHeight : 156
        sourceSize: pictureSize
        fillMode: view.isBanner ? Image.PreserveAspectCrop : Image.PreserveAspectFit
        verticalAlignment: view.isBanner ? Image.AlignTop : Image.AlignBottom
        clip: view.isBanner
        mipmap: true
        Accessible.ignored: true
    }
    Rectangle {
        y: view.height - 1
        width: view.width
        height: 1
        color: Theme.separator
        visible: view.isBanner
    }
    SpeechBubble {
        id: bubble

        // The picture has some room beside the character, where the tail begins.
        readonly property real overlap: 28 * character.width / 220

        x: character.x + character.width + (view.isBanner ? -overlap : 6)
        y: view.isBanner ? character.y + 0.19 * character.width : view.height - height - 15
        width: view.isBanner ? Math.min(view.width, 600) - character.width + overlap : view.width - x - 10
        hasTail: view.isBanner
        moment: view.moment
        speech: presence.speech
        onClicked: {
            if (moment.action === WorkbenchBubble.OpenRequiredSetup) view.requiredSetupRequested()
            else view.model.naming.call()
        }
    }
}
