import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The page of one task: while its work bundle is read, what is in it, or why it can't be read.
Item {
    id: view

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation
    required property TaskBundleDetailViewModel viewModel
    readonly property bool isDisplayed: visible && ![Window.Hidden, Window.Minimized].includes(Window.visibility)
                                        && viewModel.loadState === TaskBundleDetailViewModel.Loaded

    signal displayed

    /// Where the user is on the page, for the one of the next version; null while there is none.
    function place(): var {
        return content.item.place ? content.item.place() : null
    }
    function goOnAt(place: var) {
        if (content.item.goOnAt) {
            content.item.goOnAt(place)
        } else {
            for (const text of [place.texts.taskInstruction, place.texts.workflow]) text.area.destroy()
        }
    }

    onIsDisplayedChanged: if (isDisplayed) displayed()

    Binding {
        target: view.viewModel
        property: "isMediaActive"
        // A picture of the screen hides the window for a moment
        value: view.navigation.route === OrvelWorkbenchNavigation.Bundles
               && (view.Window.visibility !== Window.Hidden || view.viewModel.changes.isCapturingScreenshot)
    }
    Loader {
        id: content

        anchors.fill: parent
        sourceComponent: view.viewModel.loadState === TaskBundleDetailViewModel.Loaded ? loaded
                       : view.viewModel.loadState === TaskBundleDetailViewModel.Failed ? failed : loading
    }
    Component {
        id: loading

        Item {
            Column {
                id: status

                anchors.centerIn: parent
                width: Math.min(420, parent.width - 64)
                spacing: 14
                // A small bundle is there before anybody could read this
                opacity: 0
                // Whoever was on the page that was here before hears what it waits for
                activeFocusOnTab: true
                Accessible.role: Accessible.StaticText
                Accessible.name: headline.text + " " + explanation.text

                OpacityAnimator on opacity {
                    to: 1
                    duration: 250
                    easing.type: Easing.InQuint
                }
                BusyIndicator {
                    anchors.horizontalCenter: parent.horizontalCenter
                }
                Label {
                    id: headline

                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: AppText.bilingual("正在读取工作包…", "Reading work bundle…")
                    font: Theme.headline
                    wrapMode: Text.Wrap
                    Accessible.ignored: true
                }
                Label {
                    id: explanation

                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: AppText.bilingual("正在校对截图、录音和文字说明，大型工作包可能需要一点时间。",
                                            "Checking screenshots, audio, and written instructions. Large bundles can take a moment.")
                    font: Theme.callout
                    color: Theme.secondaryText
                    wrapMode: Text.Wrap
                    Accessible.ignored: true
                }
            }
        }
    }
    Component {
        id: failed

        Item {
            Column {
                anchors.centerIn: parent
                width: Math.min(420, parent.width - 64)
                spacing: 20

                ContentUnavailableView {
                    width: parent.width
                    symbol: "shippingbox.and.arrow.backward"
                    title: AppText.bilingual("无法读取这个工作包", "Could Not Read This Work Bundle")
                    description: view.viewModel.loadErrorMessage
                }
                Button {
                    anchors.horizontalCenter: parent.horizontalCenter
                    text: AppText.bilingual("重试", "Try Again")
                    onClicked: view.viewModel.reload()
                }
            }
        }
    }
    Component {
        id: loaded

        TaskBundlePage {
            model: view.model
            navigation: view.navigation
            viewModel: view.viewModel
        }
    }
}
