import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Lets the user choose an application that is to be listed as an agent.
Button {
    id: button

    required property InstalledAgents agents

    icon.name: "plus"
    onClicked: sheet.open()
    // It may go while the dialog has the keyboard, and then Return would still press it.
    onVisibleChanged: if (!visible) focus = false

    Connections {
        target: button.agents
        function onAdded(name: string) {
            // This button may be gone by now; another page has one, too.
            if (button.parent.visible) ScreenReader.say(AppText.bilingual("已添加“%1”", "%1 added", [name]))
        }
    }
    ChooseApplicationView {
        id: sheet

        agents: button.agents
        onOtherWanted: panel.open()
    }
    OpenPanel {
        id: panel

        title: AppText.bilingual("选择自定义 Agent", "Choose a Custom Agent")
        prompt: AppText.bilingual("添加", "Add")
        folder: "/usr/share/applications"
        nameFilter: "*.desktop"
        onChosen: path => button.agents.addCustomApplication(path)
    }
}
