import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

/// The usual menu of a text field, for its right button and the menu key. The field hands both on.
Loader {
    id: loader

    /// A TextField or TextArea
    required property Item field
    // What is hidden from others is not copied either.
    readonly property bool isReadable: field.echoMode === undefined || field.echoMode === TextInput.Normal
    property bool canPaste: false

    function press(event: var) {
        // Once the field has taken the press, or it would take the keyboard back from the menu
        if (event.button === Qt.RightButton) Qt.callLater(open, event.x, event.y)
    }
    function takeKey(event: var) {
        if (event.key === Qt.Key_Menu || event.key === Qt.Key_F10 && event.modifiers === Qt.ShiftModifier) {
            const cursor = field.cursorRectangle
            open(cursor.x, cursor.y + cursor.height)
            event.accepted = true
        } else if (event.matches(StandardKey.Paste) && !field.readOnly && !CopiedText.isThere()) {
            // A slow program had time to answer. Without a text, nothing would take the place of what is selected.
            event.accepted = true
        }
    }
    function open(x: real, y: real) {
        canPaste = !field.readOnly && CopiedText.isThere()
        active = true
        field.forceActiveFocus(Qt.PopupFocusReason)  // not each takes it with the right button
        item.popup(field, x, y)
    }

    active: false

    sourceComponent: Menu {
        // The toolkit knows the words in every language.
        component Command: MenuItem {
            required property string command

            text: qsTranslate("QWidgetTextControl", command).replace(/\(&.\)|&/g, "")
        }

        Command {
            command: "&Undo"
            enabled: loader.field.canUndo && !loader.field.readOnly
            onTriggered: loader.field.undo()
        }
        Command {
            command: "&Redo"
            enabled: loader.field.canRedo && !loader.field.readOnly
            onTriggered: loader.field.redo()
        }
        MenuSeparator {}
        Command {
            command: "Cu&t"
            enabled: loader.field.selectedText && loader.isReadable && !loader.field.readOnly
            onTriggered: loader.field.cut()
        }
        Command {
            command: "&Copy"
            enabled: loader.field.selectedText && loader.isReadable
            onTriggered: loader.field.copy()
        }
        Command {
            command: "&Paste"
            enabled: loader.canPaste && !loader.field.readOnly
            onTriggered: loader.field.paste()
        }
        MenuSeparator {}
        Command {
            command: "Select All"
            enabled: loader.field.length > 0
            onTriggered: loader.field.selectAll()
        }
    }
}
