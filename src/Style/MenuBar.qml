import QtQuick
import QtQuick.Templates as T

/// The menus of a window: its children. Each opens with a click on its title, and while one is open, the pointer and the
/// arrow keys lead to the others. The titles never take the keyboard, so it goes back to where it was.
Item {
    id: bar

    default property list<T.Menu> menus
    readonly property int openIndex: Array.from(menus).findIndex(menu => menu.visible && !menu.isLeaving)

    function open(index: int, byKeyboard: bool) {
        const last = menus[openIndex]
        const next = menus[index]
        if (next === last) return
        if (last) last.close()
        next.open()
        if (byKeyboard) next.currentIndex = 0  // a screen reader reads it out
    }
    function step(distance: int) {
        open((openIndex + distance + menus.length) % menus.length, true)
    }
    /// As the keys do by which desktops open menus
    function toggle(index: int) {
        if (openIndex === index) menus[index].close()
        else open(index, true)
    }

    implicitWidth: titles.implicitWidth + 12
    implicitHeight: titles.implicitHeight + 6
    Accessible.role: Accessible.MenuBar

    Rectangle {
        anchors.fill: parent
        color: Theme.sidebar

        Rectangle {
            anchors.bottom: parent.bottom
            width: parent.width
            height: 1
            color: Theme.separator
        }
    }
    Row {
        id: titles

        x: 6
        y: 3

        Repeater {
            model: bar.menus

            Rectangle {
                id: title

                required property int index
                required property var modelData
                readonly property bool isOpen: bar.openIndex === index

                width: label.implicitWidth + 18
                height: label.implicitHeight + 8
                radius: Theme.radius - 3
                color: isOpen || pointer.containsMouse ? Theme.fill : "transparent"
                Accessible.role: Accessible.MenuItem
                Accessible.name: label.text
                Accessible.onPressAction: if (enabled) bar.toggle(index)
                Component.onCompleted: {
                    modelData.hasNeighbours = true
                    modelData.passed.connect(bar.step)
                    modelData.parent = title
                    modelData.y = Qt.binding(() => title.height)
                }

                Label {
                    id: label

                    anchors.centerIn: parent
                    text: title.modelData.title
                    font: Theme.callout
                    Accessible.ignored: true
                }
                MouseArea {
                    id: pointer

                    /// A menu closes by itself when something else is pressed, also its own title.
                    property bool hasClosed: false
                    readonly property bool takesEachClick: false  // as buttons

                    anchors.fill: parent
                    hoverEnabled: true
                    onEntered: if (bar.openIndex >= 0) bar.open(title.index, false)
                    onPressed: hasClosed = title.isOpen || title.modelData.isLeaving
                    onClicked: if (!hasClosed) bar.open(title.index, false)
                }
            }
        }
    }
}
