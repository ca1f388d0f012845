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
    property bool isLocked: false
    property int minimumHeight: 120

    /// Only what the user has typed. The field itself changes some characters when it takes a text.
    signal edited(string text)

    function startWriting() {
        area.forceActiveFocus()
    }
    /// Where the user writes; null when it is elsewhere.
    function place(): var {
        return area.activeFocus ? { cursor: area.cursorPosition, start: area.selectionStart, end: area.selectionEnd } : null
    }
    function goOnAt(place: var) {
        startWriting()
        const isBackwards = place.cursor === place.start
        area.select(isBackwards ? place.end : place.start, place.cursor)
    }

    spacing: 8

    Heading {
        text: editor.title
    }
    Label {
        width: parent.width
        text: editor.explanation
        font: Theme.caption
        color: Theme.secondaryText
        wrapMode: Text.Wrap
        visible: editor.isEditable
    }
    TextArea {
        id: recording

        readonly property int mostLines: 12
        readonly property bool isLong: lineCount > mostLines
        property bool isWhole: false

        width: parent.width
        height: isLong && !isWhole ? contentHeight / lineCount * mostLines : implicitHeight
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
        onClicked: recording.isWhole = !recording.isWhole
    }
    TextArea {
        id: area

        /// The last text that came from outside, and how the field has taken it
        property string given
        property string taken
        property bool isTaking: false

        function take() {
            if (editor.text === (text === taken ? given : text)) return
            isTaking = true
            given = editor.text
            text = given
            taken = text
            isTaking = false
        }

        width: parent.width
        height: Math.max(editor.minimumHeight, implicitHeight)
        // Screen readers read it out, also beside a text
        placeholderText: text ? "" : editor.isEditable ? editor.placeholder : editor.emptyText
        readOnly: !editor.isEditable || editor.isLocked
        Accessible.name: editor.title
        Component.onCompleted: take()
        onTextChanged: if (!isTaking) editor.edited(text === taken ? given : text)

        Connections {
            target: editor
            function onTextChanged() { area.take() }
        }
        // Tab leads on: the texts are prose
        Keys.onTabPressed: nextItemInFocusChain(true).forceActiveFocus(Qt.TabFocusReason)
        Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)

        Binding {
            target: area.background
            property: "color"
            value: editor.isEditable ? Theme.control : Theme.sidebar
        }
    }
}
