import QtQuick
import QtQuick.Controls
import Brivanta.Style
import Brivanta.UI

/// The files of a preview, of which one is selected by mouse or arrow keys.
ListView {
    id: list

    clip: true
    topMargin: 6
    bottomMargin: 6
    spacing: 2
    activeFocusOnTab: true
    boundsBehavior: Flickable.StopAtBounds
    highlightMoveDuration: 0
    ScrollBar.vertical: ScrollBar {}
    Accessible.role: Accessible.List
    Accessible.name: AppText.bilingual("素材", "Files")

    ReadingOrder {
        rows: list.contentItem
    }
    delegate: SymbolRow {
        required property var modelData

        symbol: modelData.symbol
        text: modelData.title
        maximumLineCount: 2
        onChosen: list.currentIndex = index
    }
}
