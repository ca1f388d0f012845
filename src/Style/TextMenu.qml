import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

/// The usual menu of a text field, for its right button and the menu key.
Loader {
    id: loader

    /// A TextField or TextArea
    required property Item field
    // What is hidden from others is not copied either.
    readonly property bool isReadable: field.echoMode === undefined || field.echoMode === TextInput.Normal
    property bool canPaste: false

    function open(event: var) {
        if (event.button !== Qt.RightButton) return
        canPaste = !field.readOnly && CopiedText.isThere()
        active = true
        item.popup()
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
