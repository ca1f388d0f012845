import QtQuick
import Brivanta.App

/// The keys that every window takes. It belongs to the window itself and to no item, so that Ctrl+Q works whatever sheet
/// or picture is in front; Ctrl+W then leaves the window open.
QtObject {
    id: keys

    required property AppModel model
    required property var window

    readonly property Shortcut quit: Shortcut {
        sequence: "Ctrl+Q"
        onActivated: {
            // A name in the list is kept when its field is left, as by the menu.
            const field = keys.window.activeFocusItem
            if (field instanceof TextInput && !(keys.window.sheetCount > 0)) field.focus = false
            keys.model.quit()
        }
    }
    readonly property Shortcut close: Shortcut {
        sequence: "Ctrl+W"
        enabled: !(keys.window.sheetCount > 0)
        onActivated: keys.window.close()
    }
}
