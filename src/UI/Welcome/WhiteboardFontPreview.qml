import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.UI

/// The boards of the first meeting in the writing that is tried out.
Rectangle {
    id: preview

    required property WhiteboardFontPreviewSettings settings
    readonly property bool isIntroduction: settings.sample === WhiteboardFontPreviewSettings.Introduction
    readonly property var handwriting: {
        const font = settings.showBaseline ? AppTypography.Wenkai : settings.font
        const scale = settings.showBaseline ? 0.95 : settings.scale
        const isHeavy = settings.showBaseline || settings.heavierHeadings || settings.font === AppTypography.Wenkai
        return (size, isHeading) => AppTypography.previewFont(font, size * scale, isHeading && isHeavy)
    }

    function show(isIntroduction: bool) {
        settings.sample = isIntroduction ? WhiteboardFontPreviewSettings.Introduction
                                         : WhiteboardFontPreviewSettings.Permissions
    }

    color: Qt.rgba(0.88, 0.91, 0.91, 1)

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        RowLayout {
            Layout.margins: 28
            Layout.topMargin: 24
            Layout.bottomMargin: 12
            spacing: 8

            Repeater {
                model: ["怎么使用", "三项权限"]

                WelcomeActionButton {
                    required property int index
                    required property string modelData

                    implicitHeight: 30
                    text: modelData
                    size: 13
                    highlighted: preview.isIntroduction === (index === 0)
                    onClicked: preview.show(index === 0)
                }
            }
            Item {
                Layout.fillWidth: true
            }
            PlaygroundSwitch {
                text: "对照当前字体 A"
                checked: preview.settings.showBaseline
                enabled: preview.settings.font !== AppTypography.Wenkai
                onClicked: preview.settings.showBaseline = !preview.settings.showBaseline
            }
        }
        Flickable {
            id: area

            Layout.fillWidth: true
            Layout.fillHeight: true
            contentHeight: column.implicitHeight + 26
            clip: true
            ScrollBar.vertical: ScrollBar {}

            ColumnLayout {
                id: column

                width: area.width
                spacing: 18

                RowLayout {
                    Layout.leftMargin: 32
                    Layout.rightMargin: 32

                    PlaygroundLabel {
                        Layout.fillWidth: true
                        text: preview.settings.showBaseline ? "正在对照 A · 当前正式字体（95%）"
                              : "正在预览 " + preview.settings.letter(preview.settings.font) + " · "
                                + preview.settings.name(preview.settings.font)
                        size: 15
                        font.weight: Font.DemiBold
                    }
                    PlaygroundLabel {
                        text: "真实字体 · 原生渲染"
                        size: 11
                        isSecondary: true
                    }
                }
                Item {
                    id: canvas

                    readonly property real zoom: Math.min(Math.max((area.width - 24) / 767, 0.5), 1)

                    Layout.alignment: Qt.AlignHCenter
                    implicitWidth: 767 * zoom
                    implicitHeight: 551 * zoom

                    Item {
                        width: 767
                        height: 551
                        scale: canvas.zoom
                        transformOrigin: Item.TopLeft

                        WelcomeWhiteboardShell {
                            width: 767
                            height: 533

                            WelcomeIntroductionPage {
                                anchors.fill: parent
                                usesChinese: true
                                handwriting: preview.handwriting
                                visible: preview.isIntroduction
                            }
                            WhiteboardFontPermissionSample {
                                anchors.fill: parent
                                handwriting: preview.handwriting
                                visible: !preview.isIntroduction
                            }
                        }
                        WelcomeActionButton {
                            x: 92.04
                            y: 454
                            width: 582.92
                            height: 52
                            text: preview.isIntroduction ? "很高兴认识你，岚序" : "都准备好了，开始吧"
                            tint: preview.isIntroduction ? WelcomeBoardPalette.markerBlue : WelcomeBoardPalette.readyGreen
                            highlighted: true
                            Accessible.name: "切换白板预览样张"
                            onClicked: preview.show(!preview.isIntroduction)
                        }
                    }
                }
                PlaygroundLabel {
                    Layout.alignment: Qt.AlignHCenter
                    text: "白板只留手写内容，按钮独立放在下方。"
                    font.weight: Font.Medium
                }
                PlaygroundLabel {
                    Layout.alignment: Qt.AlignHCenter
                    Layout.topMargin: -12
                    text: "预览按钮只切换样张，不会申请权限，也不会进入工作台。"
                    size: 11
                    isSecondary: true
                }
            }
        }
    }
}
