import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The installed applications, one of which the user wants to be an agent; a file for what is not among them.
Popup {
    id: sheet

    required property InstalledAgents agents
    property var applications: []
    readonly property var shown: {
        const wanted = search.text.trim().toLocaleLowerCase()
        return applications.filter(application => application.name.toLocaleLowerCase().includes(wanted))
    }

    signal otherWanted

    function choose(application: var) {
        if (!application) return
        agents.addCustomApplication(application.entryPath)
        close()
    }

    name: heading.text
    modal: true
    focus: true
    closePolicy: Popup.CloseOnEscape
    onAboutToShow: {
        search.clear()
        list.told = ""
        applications = agents.addableApplications()
        search.forceActiveFocus()
    }

    contentItem: ColumnLayout {
        spacing: 14

        Heading {
            id: heading

            text: AppText.bilingual("选择自定义 Agent", "Choose a Custom Agent")
            font: Theme.title2
        }
        TextField {
            id: search

            Layout.preferredWidth: 380
            focus: true
            placeholderText: AppText.bilingual("搜索应用", "Search apps")
            onAccepted: sheet.choose(sheet.shown[list.currentIndex])
            Keys.onPressed: event => {
                // The ends are those of the text here
                if (![Qt.Key_Home, Qt.Key_End].includes(event.key)) list.step(event)
            }
        }
        ListView {
            id: list

            /// What was last read out while the keyboard was in the search field
            property string told

            Layout.fillWidth: true
            Layout.preferredHeight: 320
            Layout.minimumHeight: 80
            Layout.fillHeight: true
            clip: true
            boundsBehavior: Flickable.StopAtBounds
            model: sheet.shown
            onModelChanged: {
                currentIndex = 0
                pause.restart()
            }
            highlightMoveDuration: 0
            activeFocusOnTab: true
            keyNavigationEnabled: false
            Accessible.role: Accessible.List
            Accessible.name: heading.text
            Keys.onPressed: event => {
                step(event)
                if (event.accepted) return
                const names = sheet.shown.map(application => application.name)
                const found = keys.find(event.text, event.modifiers, names, currentIndex)
                if (found < 0) return
                event.accepted = true
                currentIndex = found
            }

            function step(event: var) {
                const distance = keys.distance(event.key, count, height / (currentItem?.height ?? height))
                if (!distance) return
                event.accepted = true
                const next = Math.max(0, Math.min(currentIndex + distance, count - 1))
                if (next === currentIndex) return
                currentIndex = next
                tell(sheet.shown[next].name)
            }
            function tell(found: string) {
                pause.stop()
                told = found
                if (activeFocus) return  // there, the choice has the keyboard
                const place = count > 0 ? ScreenReader.placeOf(currentIndex, count) : ""
                ScreenReader.say(ScreenReader.nameOf(found, true, place))
            }
            ListKeys {
                id: keys
            }
            Timer {
                id: pause

                interval: 500  // between two letters of a word
                onTriggered: {
                    const found = list.count > 0 ? sheet.shown[list.currentIndex].name : nothing.text
                    if (sheet.opened && search.text && found !== list.told) list.tell(found)
                }
            }
            ScrollBar.vertical: ScrollBar {}

            delegate: Button {
                id: row

                required property var modelData
                required property int index

                width: list.width
                text: modelData.name
                flat: true
                takesEachClick: true
                focus: true
                focusPolicy: Qt.NoFocus  // a click leaves the keyboard in the search field, which moves through the list too
                Accessible.description: ScreenReader.placeOf(index, list.count)
                Accessible.selectable: true
                Accessible.selected: ListView.isCurrentItem
                onClicked: list.currentIndex = index
                onDoubleClicked: sheet.choose(modelData)
                Keys.onReturnPressed: sheet.choose(modelData)
                Keys.onEnterPressed: sheet.choose(modelData)

                Rectangle {
                    anchors.fill: parent
                    z: -1
                    radius: Theme.radius
                    color: Qt.alpha(Theme.accent, list.activeFocus ? 0.28 : 0.16)
                    visible: row.ListView.isCurrentItem
                }

                contentItem: RowLayout {
                    spacing: 10

                    AgentIcon {
                        icon: row.modelData.icon
                    }
                    Label {
                        Layout.fillWidth: true
                        text: row.text
                        elide: Text.ElideRight
                        Accessible.ignored: true
                    }
                }
            }

            Label {
                id: nothing

                anchors.centerIn: parent
                text: AppText.bilingual("没有找到应用", "No apps found")
                color: Theme.secondaryText
                visible: list.count === 0
            }
        }
        Label {
            Layout.fillWidth: true
            Layout.preferredWidth: 0  // it wraps, and does not make the sheet wider
            text: AppText.bilingual("浏览器里的 AI 打不开这台电脑上的工作包，需要把 ZIP 文件本身交给它。",
                                    "An AI in a browser can't open the work bundle on this computer. It needs the ZIP file itself.")
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
        }
        RowLayout {
            spacing: Theme.spacing

            Button {
                text: AppText.bilingual("选择文件…", "Choose a File…")
                onClicked: {
                    sheet.close()
                    sheet.otherWanted()
                }
            }
            Item {
                Layout.fillWidth: true
            }
            Button {
                text: AppText.bilingual("取消", "Cancel")
                onClicked: sheet.close()
            }
            Button {
                text: AppText.bilingual("添加", "Add")
                highlighted: true
                enabled: list.count > 0
                onClicked: sheet.choose(sheet.shown[list.currentIndex])
            }
        }
    }
}
