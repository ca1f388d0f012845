import QtQuick
import QtQuick.Templates as T

T.ApplicationWindow {
    /// The modal popups that are open, the front one last. Shortcuts of what is behind them are for the window to switch
    /// off.
    property var sheets: []
    readonly property int sheetCount: sheets.length

    /// Whether a modal popup keeps the user from this item. Programs for accessibility could press it all the same.
    function isBehindSheet(item: Item): bool {
        if (sheetCount === 0) return false
        while (item && item !== T.Overlay.overlay) item = item.parent
        return !item
    }

    color: Theme.background
    font: Theme.body

    // For the controls that this style leaves as they are
    palette {
        window: Theme.background
        windowText: Theme.text
        base: Theme.control
        text: Theme.text
        placeholderText: Theme.secondaryText
        button: Theme.control
        buttonText: Theme.text
        highlight: Theme.accent
        highlightedText: Theme.textOnColor
        mid: Theme.separator
        midlight: Theme.separator
        dark: Theme.secondaryText
        light: Theme.sidebar
        toolTipBase: Theme.control
        toolTipText: Theme.text
        link: Theme.accent
    }
}
