import QtQuick
import Brivanta.UI

/// The right side of the workbench.
Item {
    ContentUnavailableView {
        anchors.centerIn: parent
        symbol: "doc.zipper"
        title: AppText.bilingual("还没有工作包", "No Work Bundles Yet")
    }
}
