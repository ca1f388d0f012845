import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// A text of the work bundle under its heading: to be changed, or only to be read.
Column {
    id: editor

    required property string title
    required property string explanation
    /// What the recording tells, to be read beside the text
    property string recorded
    required property string text
    required property string placeholder
    /// Shown in place of an empty text that can't be changed
    required property string emptyText
    required property bool isEditable
    /// Why nothing can be written for the moment; empty when it can
    property string obstacle
    property int minimumHeight: 120

    /// Only what the user has typed. The field itself changes some characters when it takes a text.
    signal edited(string text)

    /// Stands below the rest.
    property Item area: null
    property bool isHandedOn: false

    function startWriting() {
        area.forceActiveFocus()
    }
    /// The field, which from now on is the caller's, and where in it the user writes.
    function handOn(): var {
        isHandedOn = true
        return { area: area, isWriting: area.activeFocus,
                 cursor: area.cursorPosition, start: area.selectionStart, end: area.selectionEnd,
                 isRecordingWhole: recording.isWhole }
    }
    function goOnAt(place: var) {
        recording.isWhole = place.isRecordingWhole
        area.parent = null  // it would take a click before it is gone
        area.destroy()
        area = place.area
        area.parent = editor
        area.take()
        if (!place.isWriting) return
        startWriting()
        const isBackwards = place.cursor === place.start
        area.select(isBackwards ? place.end : place.start, place.cursor)
    }

    spacing: 8
    Component.onCompleted: {
        area = TaskBundleTextFields.make(editor)
        area.take()
    }
    Component.onDestruction: if (!isHandedOn) area?.destroy()

    Heading {
        text: editor.title
    }
    Item {
        width: parent.width
        height: Math.max(explanation.implicitHeight, obstacle.implicitHeight)
        visible: editor.isEditable

        Label {
            id: explanation

            width: parent.width
            text: editor.explanation
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
            visible: !editor.obstacle
        }
        Label {
            id: obstacle

            width: parent.width
            text: editor.obstacle
            font: Theme.caption
            color: Theme.orange
            wrapMode: Text.Wrap
            visible: text
        }
    }
    TextArea {
        id: recording

        readonly property int mostLines: 12
        readonly property bool isLong: lineCount > mostLines
        property bool isWhole: false

        /// A step's heading isn't the last line: what was done there stands below it, a little to the right.
        function heightInShort(): real {
            const height = contentHeight / lineCount * mostLines
            const start = text.lastIndexOf("\n", positionAt(0, height - 1) - 1) + 1
            return start === 0 || text[start] === " " ? height : positionToRectangle(start).y
        }

        width: parent.width
        height: isLong && !isWhole ? heightInShort() : implicitHeight
        clip: true
        padding: 0
        text: editor.recorded
        readOnly: true
        visible: text
        background: null
        Accessible.name: AppText.bilingual("操作记录", "Recorded Actions")
    }
    Button {
        text: recording.isWhole ? AppText.bilingual("收起步骤", "Show Fewer Steps")
            : AppText.bilingual("查看全部步骤", "Show All Steps")
        visible: recording.visible && recording.isLong
        onClicked: {
            // The page keeps what has the keyboard in its place: the first steps, so that one can read on
            if (!recording.isWhole) recording.forceActiveFocus()
            recording.isWhole = !recording.isWhole
        }
    }
}
