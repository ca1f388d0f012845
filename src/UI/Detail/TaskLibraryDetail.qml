import QtQuick
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The right side of the workbench: what is selected in the task library.
Rectangle {
    id: detail

    required property AppModel model

    color: Theme.background

    DetailPane {
        id: pane

        app: detail.model
    }
    Loader {
        anchors.fill: parent
        sourceComponent: pane.kind === DetailPane.Packaging ? packaging : pane.kind === DetailPane.Task ? task : nothing
    }
    Component {
        id: packaging

        InitialWorkBundlePreviewView {
            model: detail.model
            status: pane.packaging
        }
    }
    Component {
        id: task

        TaskBundleDetailView {
            model: detail.model
            task: pane.task
            onDisplayed: pane.markTaskDisplayed()
        }
    }
    Component {
        id: nothing

        Item {
            ContentUnavailableView {
                anchors.centerIn: parent
                width: Math.min(420, parent.width - 48)
                symbol: pane.symbol
                title: pane.title
                description: pane.description
            }
        }
    }
}
