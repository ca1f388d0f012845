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
        Heading {
            Layout.margins: 18
            Layout.topMargin: 16
            Layout.bottomMargin: 6
            text: AppText.bilingual("设置", "Settings")
            font: Theme.caption
            color: Theme.secondaryText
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
                {section: OrvelWorkbenchNavigation.Persona, symbol: "person.crop.circle.badge.checkmark"},
                {section: OrvelWorkbenchNavigation.Permissions, symbol: "checkmark.shield"},
                {section: OrvelWorkbenchNavigation.General, symbol: "gearshape"},
                {section: OrvelWorkbenchNavigation.Agent, symbol: "sparkles"},
                {section: OrvelWorkbenchNavigation.Updates, symbol: "arrow.triangle.2.circlepath"},
                {section: OrvelWorkbenchNavigation.Trash, symbol: "trash"}
            ]
            currentIndex: model.findIndex(entry => entry.section === sidebar.navigation.settingsSection)
            Keys.onUpPressed: show(currentIndex - 1)
            Keys.onDownPressed: show(currentIndex + 1)

            function show(index: int) {
                if (index >= 0 && index < count) sidebar.navigation.showSettings(model[index].section)
            }

            ReadingOrder {
                rows: sections.contentItem
            }
            delegate: SymbolRow {
                required property var modelData

                symbol: modelData.symbol
                text: sidebar.navigation.title(modelData.section)
                onChosen: sections.show(index)
            }
        }
    }
}
