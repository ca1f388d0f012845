import QtQuick
import QtQuick.Templates as T
import Brivanta.Style

/// Takes plain text of any length, and grows with it.
T.TextArea {
    id: area

    implicitWidth: 200
    implicitHeight: contentHeight + topPadding + bottomPadding
    padding: 10
    color: Theme.text
    font: Theme.body
    placeholderTextColor: Theme.secondaryText
    selectionColor: Theme.accent
    selectedTextColor: Theme.textOnColor
    selectByMouse: true
    textFormat: TextEdit.PlainText
    wrapMode: TextEdit.Wrap
    Accessible.name: placeholderText
    Accessible.editable: !readOnly  // it would be told to be both
    onPressed: event => menu.press(event)
    Keys.onPressed: event => menu.takeKey(event)

    TextMenu {
        id: menu

        field: area
    }
    SpokenEditing {
        field: area
    }
    TextKeys {
        field: area
    }
    Label {
        x: area.leftPadding
        y: area.topPadding
        width: area.width - area.leftPadding - area.rightPadding
        text: area.placeholderText
        font: area.font
        color: area.placeholderTextColor
        wrapMode: Text.Wrap
        visible: !area.length && !area.preeditText
        Accessible.ignored: true
    }

    background: Rectangle {
        radius: Theme.radius
        color: area.readOnly ? Theme.sidebar : Theme.control
        border.color: !area.activeFocus ? Theme.separator : area.readOnly ? Theme.decoration : Theme.accent
        border.width: area.activeFocus ? Theme.focusRing : 1
    }
}
