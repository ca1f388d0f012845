import QtQuick
import QtQuick.Controls
import Brivanta.Style

/// The field of a TaskBundleTextEditor, which is its parent. It goes on to the page of the next version, so that the user
/// can take back also what was written before a save.
TextArea {
    id: field

    readonly property var editor: parent
    /// Why nothing can be written for the moment
    readonly property string obstacle: editor?.obstacle ?? ""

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

    /// Whoever types all the same learns why that is in vain.
    function refuse(event: var) {
        const hasText = event.text && !(event.modifiers & (Qt.ControlModifier | Qt.AltModifier | Qt.MetaModifier))
        if (!obstacle || event.key === Qt.Key_Escape || !hasText && !event.matches(StandardKey.Paste)
            && !event.matches(StandardKey.Cut)) return
        event.accepted = true
        if (!refusal.visible) ScreenReader.say(obstacle)
        refusal.show(obstacle, 4000)
    }

    width: editor?.width ?? 0
    height: Math.max(editor?.minimumHeight ?? 0, implicitHeight)
    // Screen readers read it out, also beside a text
    placeholderText: text || !editor ? "" : !editor.isEditable ? editor.emptyText : obstacle ? "" : editor.placeholder
    readOnly: !editor?.isEditable || obstacle
    Accessible.name: editor?.title ?? ""
    Accessible.description: obstacle
    // The rest of what was typed in vain would make no sense. Whoever has clicked since then begins anew.
    onObstacleChanged: if (!obstacle && refusal.visible && !UserHands.isAtMouse()) UserHands.dropKeysInFlight()
    onTextChanged: if (!isTaking) editor?.edited(text === taken ? given : text)

    Connections {
        target: field.editor
        function onTextChanged() { field.take() }
    }
    // Tab leads on: the texts are prose
    Keys.onTabPressed: nextItemInFocusChain(true).forceActiveFocus(Qt.TabFocusReason)
    Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
    Keys.onPressed: event => refuse(event)

    ToolTip {
        id: refusal

        x: Math.max(field.leftPadding, field.cursorRectangle.x)
        y: field.cursorRectangle.y + field.cursorRectangle.height + 4
    }
}
