import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Asks before a recording that has no name yet goes into the trash.
Question {
    id: question

    required property string discardText

    signal discarded

    Button {
        text: AppText.bilingual("继续命名", "Keep Naming")
        focus: true
        onClicked: question.close()
    }
    Button {
        text: question.discardText
        highlighted: true
        isDestructive: true
        onClicked: {
            question.close()
            question.discarded()
        }
    }
}
