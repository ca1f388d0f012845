pragma Singleton
import QtQuick
import Brivanta.UI

/// Owns the fields for the texts of tasks, which outlive the page for which they are made.
Item {
    id: fields

    readonly property Component component: Component {
        TaskBundleTextField {}
    }

    function make(editor: Item): Item {
        return component.createObject(fields, { parent: editor })
    }
}
