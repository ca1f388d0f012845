import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Unfolds what stands below it, and folds it away again.
Button {
    required property bool isExpanded

    icon.name: isExpanded ? "chevron.down" : "chevron.right"
    flat: true
    // Qt Quick has no state for that
    Accessible.name: isExpanded ? AppText.bilingual("%1（已展开）", "%1 (expanded)", [text])
                                : AppText.bilingual("%1（已折叠）", "%1 (collapsed)", [text])
}
