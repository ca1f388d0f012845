import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// Pictures side by side, loaded as they come into sight. With the keyboard one goes through them with the arrow keys.
ListView {
    id: strip

    // The bar lies below the pictures
    implicitHeight: contentItem.childrenRect.height + 14
    orientation: ListView.Horizontal
    spacing: 12
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    activeFocusOnTab: true
    highlightMoveDuration: 150
    Accessible.role: Accessible.List
    Keys.onReturnPressed: if (currentItem) currentItem.opened()
    Keys.onEnterPressed: if (currentItem) currentItem.opened()
    Keys.onSpacePressed: if (currentItem) currentItem.opened()

    /// Leads the keyboard to this picture.
    function goTo(index: int) {
        currentIndex = index
        positionViewAtIndex(index, ListView.Contain)
        forceActiveFocus(Qt.PopupFocusReason)
    }

    ReadingOrder {
        rows: strip.contentItem
    }
    ScrollBar.horizontal: ScrollBar {
        policy: ScrollBar.AlwaysOn
    }
}
