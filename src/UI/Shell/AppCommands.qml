import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The menus of the main window. Their keys work also while the menus are closed, unless `enabled` is off. Those that
/// other windows take too are in WindowKeys.
MenuBar {
    id: commands

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation

    signal closed

    Accessible.name: AppText.bilingual("菜单", "Menus")

    // The keys by which desktops open menus
    readonly property Instantiator keys: Instantiator {
        model: [{keys: "F10", menu: 0}, {keys: "Alt+F", menu: 1}, {keys: "Alt+V", menu: 2}]
        delegate: Shortcut {
            required property var modelData

            sequence: modelData.keys
            onActivated: commands.toggle(modelData.menu)
        }
    }
    Menu {
        title: commands.model.personaName

        Action {
            text: AppText.bilingual("设置…", "Settings…")
            shortcut: !commands.enabled ? "" : "Ctrl+,"
            onTriggered: commands.navigation.showSettings(OrvelWorkbenchNavigation.Persona)
        }
        MenuSeparator {}
        MenuItem {
            text: AppText.bilingual("退出岚序", "Quit Pemble")
            keys: "Ctrl+Q"
            onTriggered: commands.model.quit()
        }
    }
    Menu {
        title: AppText.bilingual("文件", "File")

        Action {
            text: AppText.bilingual("打开工作包", "Open Work Bundles")
            shortcut: !commands.enabled ? "" : "Ctrl+1"
            onTriggered: commands.navigation.showBundles()
        }
        MenuItem {
            text: AppText.bilingual("关闭窗口", "Close Window")
            keys: "Ctrl+W"
            onTriggered: commands.closed()
        }
    }
    Menu {
        title: AppText.bilingual("栖递", "Vantle")
        // The arrow keys would find it also when it is invisible.
        Component.onCompleted: if (!AppTypography.hasChoice()) removeItem(playground)

        Action {
            text: commands.model.activity.isRecording ? AppText.bilingual("结束并打包", "Finish & Package")
                                                      : AppText.bilingual("安排工作", "Assign Work")
            enabled: !commands.model.activity.isPreparingOrPackaging
            onTriggered: commands.model.recording.toggleSession()
        }
        MenuSeparator {}
        Action {
            text: AppText.bilingual("在 Finder 中显示", "Reveal in Finder")
            enabled: commands.model.selection.isShowingTask
            onTriggered: commands.model.library.revealTask(commands.model.selection.shownTaskID)
        }
        MenuSeparator {}
        Action {
            text: AppText.bilingual("认识岚序", "Meet Pemble")
            onTriggered: commands.navigation.introductionRequested()
        }
        // For the makers: what users install has no fonts to choose from.
        MenuItem {
            id: playground

            text: AppText.bilingual("白板字体试选…", "Whiteboard Font Playground…")
            enabled: !commands.model.activity.isRecording && !commands.model.activity.isPreparingOrPackaging
            onTriggered: commands.navigation.fontPlaygroundRequested()
        }
    }
}
