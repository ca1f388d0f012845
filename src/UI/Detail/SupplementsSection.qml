import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The pictures and recordings that the user has added and not saved yet.
ColumnLayout {
    id: section

    required property TaskBundleDetailViewModel viewModel

    /// The user has taken out the last one, and the keyboard with it.
    signal emptied

    spacing: 10
    visible: rows.count > 0

    ScreenshotViewer {
        id: viewer

        viewModel: section.viewModel
    }
    SectionHeading {
        title: AppText.bilingual("待加入新版本", "Waiting for the New Version")
    }
    Repeater {
        id: rows

        model: Supplements {
            id: supplements

            viewModel: section.viewModel
            onLastRemoved: section.emptied()
        }
        delegate: MediaRow {
            id: supplement

            required property var row

            title: row.name
            details: (row.importedAs ? row.importedAs + " · " : "") + doubt + (row.words !== undefined
                     ? AppText.bilingual("用户补充录音 · 听错的地方可以改正", "User-added audio · correct what was misheard")
                     : row.isAudio
                     ? AppText.bilingual("用户补充录音 · 保存时会再次校对", "User-added audio · checked again when saved")
                     : AppText.bilingual("用户补充截图 · 点击缩略图可放大",
                                         "User-added screenshot · click the thumbnail to enlarge"))

            // At the beginning: a long text is cut off
            readonly property string doubt: row.mayBeFromLoudspeakers
                                            ? AppText.bilingual("可能来自扬声器，不作为你的要求 · ",
                                                                "May come from the loudspeakers; not taken for your words · ")
                                            : ""

            below: SpokenWords {
                changes: section.viewModel.changes
                recording: supplement.row
            }
            media: Loader {
                sourceComponent: supplement.row.isAudio ? sound : picture
            }
            Button {
                readonly property string label: AppText.bilingual("取消加入", "Do Not Add")

                // Beside the texts there is no room for the words
                text: section.width > 480 ? label : ""
                ToolTip.text: label
                Accessible.name: ScreenReader.nameOf(AppText.bilingual("取消加入 %1", "Do Not Add %1", [supplement.row.name]),
                                                     enabled)
                icon.name: "minus.circle"
                flat: true
                isDestructive: true
                foreground: Theme.text
                enabled: !section.viewModel.changes.obstacles.change
                onClicked: supplements.removeSupplement(supplement.row.id)
            }

            Component {
                id: sound

                TaskBundleAudioPlaybackButton {
                    name: supplement.row.name
                    isMediaActive: section.viewModel.isMediaActive
                    isUnreadable: controller.errorMessage
                    Component.onCompleted: controller.prepare()

                    controller: TaskBundleSupplementAudioController {
                        source: supplement.row.source
                    }
                }
            }
            Component {
                id: picture

                PictureButton {
                    width: 92
                    height: 58
                    source: supplement.row.source
                    missingSymbol: "photo.badge.exclamationmark"
                    text: AppText.bilingual("放大查看新增截图 %1", "Open added screenshot %1 at full size",
                                            [supplement.row.name])
                    ToolTip.text: AppText.bilingual("放大查看新增截图", "Open the added screenshot at full size")
                    onClicked: viewer.openSupplement(supplement.row.id)
                }
            }
        }
    }
}
