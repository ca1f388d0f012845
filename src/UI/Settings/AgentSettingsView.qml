import QtQuick
import QtQuick.Layouts
import Brivanta.App
import Brivanta.UI

/// The language model that organises recordings, who may receive text for it, and the agents on this computer.
ColumnLayout {
    id: view

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation

    spacing: 20

    AIDataSharingSettings {
        consent: view.model.aiDataSharingConsent
    }
    ModelSettings {
        setup: view.model.languageModel
        navigation: view.navigation
    }
    DesktopAgentsView {
        agents: view.model.agents
    }
}
