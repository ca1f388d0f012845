import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// The field of a TaskBundleTextEditor, which is its parent. It goes on to the page of the next version, so that the user
/// can take back also what was written before a save.
TextArea {
    id: field

    readonly property var editor: parent

    /// The last text that came from outside, and how the field has taken it
    property string given
    property string taken
    property bool isTaking: false

    function take() {
        if (!editor || editor.text === (text === taken ? given : text)) return
        isTaking = true
        given = editor.text
        text = given
        taken = text
        isTaking = false
    }

    width: editor?.width ?? 0
    height: Math.max(editor?.minimumHeight ?? 0, implicitHeight)
    // Screen readers read it out, also beside a text
    placeholderText: text || !editor ? "" : editor.isEditable ? editor.placeholder : editor.emptyText
    readOnly: !editor?.isEditable || editor.obstacle
    Accessible.name: editor?.title ?? ""
    Accessible.description: editor?.obstacle ?? ""
    onTextChanged: if (!isTaking) editor?.edited(text === taken ? given : text)

    Connections {
        target: field.editor
        function onTextChanged() { field.take() }
    }
    // Tab leads on: the texts are prose
    Keys.onTabPressed: nextItemInFocusChain(true).forceActiveFocus(Qt.TabFocusReason)
    Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)

    Binding {
        target: field.background
        property: "color"
        value: field.editor?.isEditable ? Theme.control : Theme.sidebar
    }
}
