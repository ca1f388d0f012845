import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// Shows screenshots one by one, as large as the window allows.
Popup {
    id: viewer

    /// Of the page that has them; null for a recording that is no work bundle yet
    property TaskBundleDetailViewModel viewModel: null
    readonly property ScreenshotPreviews previews: ScreenshotPreviews {
        onFailed: message => {
            if (viewer.viewModel) viewer.viewModel.changes.mediaErrorMessage = message
        }
    }
    readonly property bool hasPicture: previews.isOpen

    /// The user has closed it at this screenshot.
    signal left(string id)

    function openKeyFrame(assetID: string) {
        viewModel.changes.mediaErrorMessage = ""
        previews.openKeyFrame(viewModel, assetID)
    }
    function openSupplement(id: string) {
        viewModel.changes.mediaErrorMessage = ""
        previews.openSupplement(viewModel, id)
    }

    /// Once its texts are those of the picture: what has the keyboard is read out as it opens.
    function follow() {
        hasPicture ? open() : close()
    }

    onHasPictureChanged: Qt.callLater(follow)
    onClosed: {
        const id = previews.shownID
        previews.closePreview()
        if (id) left(id)
    }
    width: Math.min(1120, Overlay.overlay ? Overlay.overlay.width - 48 : 1120)
    height: Math.min(840, Overlay.overlay ? Overlay.overlay.height - 48 : 840)
    padding: 0
    name: previews.title
    modal: true
    focus: true
    beginning: picture
    closePolicy: Popup.CloseOnEscape

    Connections {
        target: viewer.viewModel
        function onInspectionChanged() { viewer.previews.closePreview() }
        function onIsMediaActiveChanged() { viewer.previews.closePreview() }
    }

    contentItem: FocusScope {
        focus: true
        Keys.onLeftPressed: viewer.previews.navigatePreview(-1)
        Keys.onUpPressed: viewer.previews.navigatePreview(-1)
        Keys.onRightPressed: viewer.previews.navigatePreview(1)
        Keys.onDownPressed: viewer.previews.navigatePreview(1)

        Shortcut {
            sequence: "Ctrl+W"
            enabled: viewer.visible
            onActivated: viewer.close()
        }
        RowLayout {
            id: header

            x: 14
            y: 14
            width: parent.width - 28
            spacing: 12

            ColumnLayout {
                spacing: 2

                Heading {
                    Layout.fillWidth: true
                    text: viewer.previews.title
                    elide: Text.ElideRight
                }
                Announcement {
                    Layout.fillWidth: true
                    text: [viewer.previews.position, viewer.previews.captureTime].filter(text => text).join("  ·  ")
                    font: Theme.caption
                    color: Theme.secondaryText
                    elide: Text.ElideRight
                }
            }
            BusyIndicator {
                implicitWidth: 18
                implicitHeight: 18
                visible: viewer.previews.isNavigating
                Accessible.name: AppText.bilingual("正在读取相邻截图", "Loading adjacent screenshot")
            }
            Button {
                text: AppText.bilingual("关闭", "Close")
                onClicked: viewer.close()
            }
        }
        Rectangle {
            id: line

            y: header.height + 28
            width: parent.width
            height: 1
            color: Theme.separator
        }
        Picture {
            id: picture

            anchors {
                fill: parent
                topMargin: line.y + 19
                leftMargin: 18
                rightMargin: 18
                bottomMargin: 18
            }
            source: viewer.previews.image
            focus: true
            Accessible.role: Accessible.Graphic
            Accessible.name: viewer.previews.title  // its position is told with the time, as news
        }
        ContentUnavailableView {
            anchors.centerIn: picture
            width: Math.min(420, picture.width)
            symbol: "photo.badge.exclamationmark"
            title: AppText.bilingual("无法显示图像", "Image Unavailable")
            visible: picture.state === Picture.Unavailable
        }
        ScreenshotStepButton {
            anchors.verticalCenter: picture.verticalCenter
            anchors.left: picture.left
            icon.name: "chevron.left"
            ToolTip.text: AppText.bilingual("上一张", "Previous Screenshot")
            enabled: viewer.previews.canShowPrevious
            onClicked: viewer.previews.navigatePreview(-1)
        }
        ScreenshotStepButton {
            anchors.verticalCenter: picture.verticalCenter
            anchors.right: picture.right
            icon.name: "chevron.right"
            ToolTip.text: AppText.bilingual("下一张", "Next Screenshot")
            enabled: viewer.previews.canShowNext
            onClicked: viewer.previews.navigatePreview(1)
        }
    }
}
