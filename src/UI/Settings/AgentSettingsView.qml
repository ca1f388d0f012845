import QtQuick
import QtQuick.Layouts
import Brivanta.App
import Brivanta.UI

/// The language model that organises recordings, who may receive text for it, and the agents on this computer.
ColumnLayout {
    id: view

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation

    signal answerShown(answer: Item)

    spacing: 20

    AIDataSharingSettings {
        consent: view.model.aiDataSharingConsent
    }
    ModelSettings {
        setup: view.model.languageModel
        navigation: view.navigation
        onAnswerShown: answer => view.answerShown(answer)
    }
    DesktopAgentsView {
        agents: view.model.agents
    }
}
