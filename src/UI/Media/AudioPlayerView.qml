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

    function togglePlayback() {
        if (player.playbackState === MediaPlayer.PlayingState) {
            player.pause()
            return
        }
        // Otherwise it often takes a recording that has ended for ended again at once.
        if (player.mediaStatus === MediaPlayer.EndOfMedia) {
            player.source = ""
            player.source = Qt.binding(() => view.source)
        }
        player.play()
    }

    MediaPlayer {
        id: player

        source: view.source
        audioOutput: AudioOutput {}
    }
    Button {
        icon.name: player.playbackState === MediaPlayer.PlayingState ? "pause.fill" : "play.fill"
        ToolTip.text: player.playbackState === MediaPlayer.PlayingState ? AppText.bilingual("暂停", "Pause")
                                                                        : AppText.bilingual("播放", "Play")
        enabled: player.hasAudio
        onClicked: view.togglePlayback()
    }
    Slider {
        Layout.fillWidth: true
        to: Math.max(player.duration, 1)
        value: player.position
        stepSize: 1000
        enabled: player.seekable
        Accessible.name: AppText.bilingual("播放位置", "Position")
        onMoved: player.position = value
    }
    Label {
        text: AppText.formatDuration(player.position) + " / " + AppText.formatDuration(player.duration)
        font: Theme.caption
        color: Theme.secondaryText
    }
}
