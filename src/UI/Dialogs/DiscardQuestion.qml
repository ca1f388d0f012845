import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Asks before something is discarded or deleted. The keyboard begins at the button that keeps it.
Question {
    id: question

    required property string keepText
    required property string discardText

    signal discarded

    Button {
        text: question.keepText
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
