import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Shows the message that waits to be read.
Question {
    id: alert

    required property Notices notices

    title: notices.title
    message: notices.message
    isWanted: notices.isShown && !notices.isAboutEdits
    onClosed: if (isWanted) notices.dismiss() // another message may have taken its place

    Button {
        text: alert.notices.wayOut
        visible: text
        onClicked: alert.notices.takeWayOut()
    }
    Button {
        text: alert.notices.wayOut ? AppText.bilingual("取消", "Cancel") : AppText.bilingual("完成", "Done")
        highlighted: true
        focus: true
        onClicked: alert.notices.dismiss()
    }
}
