import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// The leader of an old film, with the seconds that are left in its middle.
Rectangle {
    id: film

    required property int remaining
    /// Shows the same picture without movement.
    required property bool reduceMotion

    readonly property color parchment: "#e0cfa8"
    readonly property real side: Math.min(width, height)
    readonly property real dialSize: Math.min(0.58 * side, 560)
    /// In seconds
    property real phase: 0

    color: "#110e0b"
    Accessible.role: Accessible.StaticText
    Accessible.name: AppText.bilingual("录制将在 %1 秒后开始。%2。按 Esc 取消。",
                                       "Recording starts in %1 seconds. %2. Press Escape to cancel.",
                                       [remaining, caption.text])

    Timer {
        interval: 1000 / 15
        running: !film.reduceMotion
        repeat: true
        triggeredOnStart: true
        onTriggered: film.phase = Date.now() / 1000
    }

    VintageFilmTexture {
        anchors.fill: parent
        frame: Math.floor(film.phase * 12)
    }

    Column {
        anchors.centerIn: parent
        width: parent.width - 2 * 48
        spacing: Math.max(0.035 * film.side, 24)
        opacity: film.reduceMotion ? 1 : 0.94 + 0.04 * Math.sin(19 * film.phase)

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            width: film.dialSize
            height: width

            Rectangle {
                anchors.fill: parent
                radius: width / 2
                color: "#14c7b38c"
                border.width: 3
                border.color: Qt.alpha(film.parchment, 0.72)
            }
            Rectangle {
                anchors.fill: parent
                anchors.margins: 0.085 * parent.width
                radius: width / 2
                color: "transparent"
                border.width: 1.5
                border.color: Qt.alpha(film.parchment, 0.38)
            }
            Rectangle {
                anchors.centerIn: parent
                width: parent.width
                height: 1.5
                color: Qt.alpha(film.parchment, 0.38)
            }
            Rectangle {
                anchors.centerIn: parent
                width: 1.5
                height: parent.height
                color: Qt.alpha(film.parchment, 0.38)
            }
            Canvas {
                anchors.centerIn: parent
                width: parent.width + 8
                height: width
                visible: !film.reduceMotion
                rotation: 68 * film.phase % 360
                onPaint: {
                    const context = getContext("2d")
                    context.reset()
                    context.lineWidth = 8
                    context.strokeStyle = "#adf2dbad"
                    context.arc(width / 2, height / 2, width / 2 - 4, 0, 0.18 * 2 * Math.PI)
                    context.stroke()
                }
            }
            Label {
                anchors.centerIn: parent
                anchors.horizontalCenterOffset: 4
                anchors.verticalCenterOffset: 4
                text: number.text
                font: number.font
                color: "#b8000000"
            }
            Label {
                id: number

                anchors.centerIn: parent
                text: film.remaining.toLocaleString(Qt.locale(), "f", 0)
                font.family: "serif"
                font.weight: Font.Black
                font.pixelSize: 0.48 * film.dialSize
                color: "#eddbb5"
            }
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: AppText.bilingual("倒计时结束后开始录制", "Recording starts when the countdown ends")
            font: caption.font
            color: caption.color
        }
        Label {
            id: caption

            readonly property real longestLine: Math.min(parent.width, 0.78 * film.width, 980)

            anchors.horizontalCenter: parent.horizontalCenter
            // Two lines of the same length rather than a full one and a rest
            width: implicitWidth <= longestLine ? implicitWidth : Math.min(0.56 * implicitWidth, longestLine)
            text: AppText.recordingCountdownCaption
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
            font.family: "serif"
            font.weight: Font.DemiBold
            font.pixelSize: Math.min(Math.max(0.034 * film.side, 22), 34)
            font.letterSpacing: 1.2
            color: "#ebd9b3"
        }
        Label {
            anchors.horizontalCenter: parent.horizontalCenter
            text: AppText.bilingual("Esc 取消", "Esc to cancel")
            font.pixelSize: caption.font.pixelSize / 2
            font.weight: Font.Medium
            font.letterSpacing: 1.4
            color: Qt.alpha(film.parchment, 0.58)
        }
    }

    // The holes by which the film is moved
    Repeater {
        model: 2

        Column {
            required property int index

            x: index === 0 ? 18 : film.width - width - 18
            anchors.verticalCenter: parent.verticalCenter
            spacing: 14

            Repeater {
                model: 18

                Rectangle {
                    width: 13
                    height: 28
                    radius: 3
                    color: "#33d6c29c"
                }
            }
        }
    }
}
