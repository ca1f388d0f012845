import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// The sections of the settings, in place of the task library.
Rectangle {
    id: sidebar

    required property OrvelWorkbenchNavigation navigation

    color: Theme.sidebar

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        Button {
            Layout.fillWidth: true
            Layout.margins: 12
            text: AppText.bilingual("返回工作包", "Back to Work Bundles")
            icon.name: "chevron.left"
            icon.width: 13
            icon.height: 13
            font: Theme.headline
            foreground: Theme.secondaryText
            flat: true
            isLeading: true
            ToolTip.text: AppText.bilingual("返回工作包列表", "Return to the work bundle list")
            onClicked: sidebar.navigation.showBundles()
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: Theme.separator
        }
        Label {
            Layout.margins: 18
            Layout.topMargin: 16
            Layout.bottomMargin: 6
            text: AppText.bilingual("设置", "Settings")
            font: Theme.caption
            color: Theme.secondaryText
            Accessible.role: Accessible.Heading
        }
        ListView {
            id: sections

            Layout.fillWidth: true
            Layout.fillHeight: true
            spacing: 2
            clip: true
            focus: true
            activeFocusOnTab: true
            boundsBehavior: Flickable.StopAtBounds
            highlightMoveDuration: 0
            Accessible.role: Accessible.List
            Accessible.name: AppText.bilingual("设置", "Settings")

            model: [
                {section: OrvelWorkbenchNavigation.Permissions, symbol: "checkmark.shield"},
                {section: OrvelWorkbenchNavigation.General, symbol: "gearshape"},
                {section: OrvelWorkbenchNavigation.Trash, symbol: "trash"}
            ]
            currentIndex: model.findIndex(entry => entry.section === sidebar.navigation.settingsSection)
            Keys.onUpPressed: show(currentIndex - 1)
            Keys.onDownPressed: show(currentIndex + 1)

            function show(index: int) {
                if (index >= 0 && index < count) sidebar.navigation.showSettings(model[index].section)
            }

            delegate: Item {
                id: row

                required property int index
                required property var modelData
                readonly property bool isSelected: ListView.isCurrentItem

                width: ListView.view.width
                implicitHeight: content.implicitHeight + 16
                Accessible.role: Accessible.ListItem
                Accessible.name: title.text
                Accessible.selectable: true
                Accessible.selected: isSelected
                Accessible.onPressAction: sections.show(index)

                HoverHandler {
                    id: pointer
                }
                TapHandler {
                    onTapped: {
                        sections.forceActiveFocus()
                        sections.show(row.index)
                    }
                }
                Rectangle {
                    anchors.fill: parent
                    anchors.leftMargin: 8
                    anchors.rightMargin: 8
                    radius: Theme.radius
                    color: row.isSelected ? Qt.alpha(Theme.accent, sections.activeFocus ? 0.22 : 0.13)
                         : pointer.hovered ? Qt.alpha(Theme.fill, Theme.fill.a / 2) : "transparent"
                }
                RowLayout {
                    id: content

                    x: 18
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 10

                    Icon {
                        implicitWidth: 17
                        implicitHeight: 17
                        name: row.modelData.symbol
                        color: row.isSelected ? Theme.accent : Theme.secondaryText
                    }
                    Label {
                        id: title

                        text: sidebar.navigation.title(row.modelData.section)
                    }
                }
            }
        }
    }
}
