import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

T.TextField {
    id: field

    implicitWidth: 200
    implicitHeight: contentHeight + topPadding + bottomPadding
    padding: 7
    leftPadding: 10
    rightPadding: 10
    opacity: enabled ? 1 : 0.45
    color: Theme.text
    font: Theme.body
    placeholderTextColor: Theme.secondaryText
    selectionColor: Theme.accent
    selectedTextColor: Theme.textOnColor
    selectByMouse: true
    verticalAlignment: TextInput.AlignVCenter
    Accessible.name: placeholderText
    onPressed: event => menu.press(event)
    Keys.onPressed: event => menu.takeKey(event)

    TextMenu {
        id: menu

        field: field
    }
    SpokenEditing {
        field: field
    }
    Label {
        x: field.leftPadding
        y: field.topPadding
        width: field.availableWidth
        height: field.availableHeight
        text: field.placeholderText
        font: field.font
        color: field.placeholderTextColor
        verticalAlignment: Text.AlignVCenter
        elide: Text.ElideRight
        visible: !field.length && !field.preeditText
        Accessible.ignored: true
    }

    background: Rectangle {
        radius: Theme.radius
        color: Theme.control
        border.color: field.activeFocus ? Theme.accent : Theme.separator
        border.width: field.activeFocus ? Theme.focusRing : 1
    }
}
