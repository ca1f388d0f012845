import QtQuick

/// The dust, the scratches and the dark edges of an old film. Small items instead of one picture, so that little has to
/// be drawn for each frame.
Item {
    id: texture

    /// Each one always looks the same.
    required property real frame
    readonly property color grain: "#edd19e"

    /// From 0 up to 1
    function noise(seed: real): real {
        const value = Math.sin(seed * 12.9898) * 43758.5453
        return value - Math.floor(value)
    }

    Repeater {
        model: 96

        Rectangle {
            required property int index

            x: texture.noise(37 * index + 11 * texture.frame) * texture.width
            y: texture.noise(83 * index + 17 * texture.frame) * texture.height
            width: texture.noise(19 * index) * 1.8 + 0.6
            height: width
            radius: width / 2
            color: Qt.alpha(texture.grain, texture.noise(29 * index) * 0.13 + 0.08)
        }
    }
    Repeater {
        model: 7

        Rectangle {
            required property int index

            x: texture.noise(113 * index + 7 * texture.frame) * texture.width
            y: (texture.height - height) * texture.noise(71 * index)
            width: 1
            height: (texture.noise(47 * index) * 0.56 + 0.18) * texture.height
            color: Qt.alpha(texture.grain, 0.11)
        }
    }
    Canvas {
        anchors.fill: parent
        onPaint: {
            const context = getContext("2d")
            const light = context.createRadialGradient(width / 2, height / 2, 0.28 * Math.min(width, height),
                                                       width / 2, height / 2, 0.72 * Math.max(width, height))
            light.addColorStop(0, "transparent")
            light.addColorStop(1, "#b8000000")
            context.reset()
            context.fillStyle = light
            context.fillRect(0, 0, width, height)
        }
    }
}
