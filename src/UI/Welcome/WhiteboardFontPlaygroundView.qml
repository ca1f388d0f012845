import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// A tool for the makers: the candidates for the whiteboard's handwriting, side by side with the boards of the first
/// meeting. It applies nothing. Its texts are Chinese only, and it is light on every desktop.
ApplicationWindow {
    id: window

    readonly property var descriptions: ["工整清楚，作为当前版本对照", "随手笔记 · 圆润、松弛", "细笔手写 · 轻巧、自然", "白板马克笔 · 粗实、有力"]
    property bool copied: false
    property bool isAway: false

    title: "白板字体试选"
    width: Math.min(1160, Screen.desktopAvailableWidth)
    height: Math.min(820, Screen.desktopAvailableHeight - 40)
    minimumWidth: Math.min(980, Screen.desktopAvailableWidth)
    minimumHeight: Math.min(600, Screen.desktopAvailableHeight - 40)
    flags: Qt.Window | Qt.WindowStaysOnTopHint
    color: "#f4f6f6"

    Shortcut {
        sequence: "Escape"
        onActivated: window.close()
    }
    WhiteboardFontPreviewSettings {
        id: settings

        onChanged: window.copied = false
    }
    // Away while the user works in another program. The keyboard passes between our own windows in two steps.
    Timer {
        id: leaving

        interval: 300
        onTriggered: {
            window.isAway = true
            window.hide()
        }
    }
    Connections {
        target: Qt.application
        function onStateChanged() {
            if (Qt.application.state !== Qt.ApplicationActive) {
                if (window.visible) leaving.start()
                return
            }
            leaving.stop()
            if (window.isAway) window.show()
            window.isAway = false
        }
    }

    RowLayout {
        anchors.fill: parent
        spacing: 0

        Flickable {
            id: sidebar

            Layout.preferredWidth: 276
            Layout.fillHeight: true
            contentHeight: choices.implicitHeight + 48
            clip: true
            ScrollBar.vertical: ScrollBar {}

            ColumnLayout {
                id: choices

                x: 24
                y: 24
                width: sidebar.width - 48
                height: Math.max(implicitHeight, sidebar.height - 48)
                spacing: 16

                ColumnLayout {
                    Layout.bottomMargin: 6
                    spacing: 8

                    PlaygroundLabel {
                        text: "白板字体试选"
                        size: 25
                        font.bold: true
                    }
                    PlaygroundLabel {
                        text: "哪一种，更像亲手写给你？"
                        isSecondary: true
                    }
                }
                Repeater {
                    model: [AppTypography.Wenkai, AppTypography.Xiaolai, AppTypography.Yozai, AppTypography.Marker]

                    WhiteboardFontOption {
                        required property int modelData

                        Layout.fillWidth: true
                        candidate: modelData
                        description: window.descriptions[modelData]
                        isSelected: settings.font === modelData
                        onClicked: {
                            settings.font = modelData
                            settings.showBaseline = false
                        }
                    }
                }
                Rectangle {
                    Layout.fillWidth: true
                    implicitHeight: 1
                    color: "#22000000"
                }
                ColumnLayout {
                    spacing: 10

                    RowLayout {
                        PlaygroundLabel {
                            Layout.fillWidth: true
                            text: "字号"
                        }
                        PlaygroundLabel {
                            id: percentage

                            text: Math.round(settings.scale * 100) + "%"
                        }
                    }
                    Slider {
                        Layout.fillWidth: true
                        from: 0.9
                        to: 1.2
                        stepSize: 0.05
                        snapMode: Slider.SnapAlways
                        value: settings.scale
                        Accessible.name: "白板字号"
                        Accessible.description: percentage.text
                        onMoved: settings.scale = value
                    }
                    PlaygroundSwitch {
                        Layout.fillWidth: true
                        text: settings.font === AppTypography.Wenkai ? "标题加粗（当前版本）" : "标题稍加粗"
                        checked: settings.font === AppTypography.Wenkai || settings.heavierHeadings
                        enabled: settings.font !== AppTypography.Wenkai && !settings.showBaseline
                        onClicked: settings.heavierHeadings = !settings.heavierHeadings
                    }
                }
                Item {
                    Layout.fillHeight: true
                }
                WelcomeActionButton {
                    Layout.fillWidth: true
                    text: window.copied ? "已复制选择" : "复制 " + settings.letter(settings.font) + " 的选择"
                    size: 14
                    tint: WelcomeBoardPalette.readyGreen
                    highlighted: true
                    enabled: AppTypography.isLoaded(settings.font)
                    onClicked: window.copied = settings.copySelection()
                }
                PlaygroundLabel {
                    text: "先试选，不自动应用。\n选好后告诉我 A / B / C / D 即可。"
                    size: 11
                    isSecondary: true
                }
            }
        }
        Rectangle {
            Layout.fillHeight: true
            implicitWidth: 1
            color: "#22000000"
        }
        WhiteboardFontPreview {
            Layout.fillWidth: true
            Layout.fillHeight: true
            settings: settings
        }
    }
}
