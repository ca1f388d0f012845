import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import QtMultimedia
import Brivanta.Style
import Brivanta.UI

/// Plays a sound file when the user wants to hear it.
RowLayout {
    id: view

    required property url source

    spacing: 12

    /// A recording that has ended would keep the sound device open, and often end again at once when it is played.
    function rewind() {
        player.source = ""
        player.source = Qt.binding(() => view.source)
    }

    MediaPlayer {
        id: player

        source: view.source
        audioOutput: AudioOutput {}
        onPositionChanged: slider.tell()
        onPlaybackStateChanged: slider.tell()
        onMediaStatusChanged: if (mediaStatus === MediaPlayer.EndOfMedia) Qt.callLater(view.rewind)
    }
    Button {
        icon.name: player.playbackState === MediaPlayer.PlayingState ? "pause.fill" : "play.fill"
        ToolTip.text: player.playbackState === MediaPlayer.PlayingState ? AppText.bilingual("暂停", "Pause")
                                                                        : AppText.bilingual("播放", "Play")
        enabled: player.hasAudio
        onClicked: player.playbackState === MediaPlayer.PlayingState ? player.pause() : player.play()
    }
    Slider {
        id: slider

        /// In seconds. Screen readers say each change of what has the keyboard, so there is none while they would speak
        /// into the sound.
        property real toldPosition: 0

        function tell() {
            if (activeFocus && player.playbackState === MediaPlayer.PlayingState) return
            toldPosition = Math.floor(player.position / 1000)
        }

        Layout.fillWidth: true
        to: Math.max(Math.ceil(player.duration / 1000), 1)
        value: toldPosition
        shownPosition: pressed ? visualPosition : Math.min(player.position / Math.max(player.duration, 1), 1)
        stepSize: 1
        enabled: player.seekable
        Accessible.name: AppText.bilingual("播放位置（秒）", "Position in seconds")
        onMoved: {
            player.position = pressed ? value * 1000
                                      : Math.max(0, Math.min(player.duration, player.position + (value - toldPosition) * 1000))
            toldPosition = value
        }
    }
    Label {
        text: AppText.formatDuration(player.position) + " / " + AppText.formatDuration(player.duration)
        font: Theme.caption
        color: Theme.secondaryText
    }
}
