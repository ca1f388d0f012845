import QtQuick
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The right side of the workbench: what is selected in the task library.
Rectangle {
    id: detail

    required property AppModel model
    required property OrvelWorkbenchNavigation navigation

    /// What had the keyboard is gone.
    signal keyboardLeft

    color: Theme.background

    DetailPane {
        id: pane

        app: detail.model
        isComposing: detail.Window.activeFocusItem?.inputMethodComposing ?? false
        onLeft: goesOn => {
            // What is typed here belongs to no other task.
            if (!goesOn && detail.Window.activeFocusItem instanceof TextEdit) UserHands.dropKeysInFlight()
            view.place = goesOn ? view.item.place() : null
            view.hasLostKeyboard = view.focus
            view.sourceComponent = null
        }
        onChanged: {
            view.show()
            const place = view.place
            view.place = null
            if (place) view.item.goOnAt(place)
            // The page of another task has the same controls, and who uses the keyboard goes on there.
            const goesOn = view.sourceComponent === task && !UserHands.isAtMouse()
            if (view.hasLostKeyboard && !goesOn && !place?.isWriting) detail.keyboardLeft()
            view.hasLostKeyboard = false
        }
    }
    FinishEditsQuestion {
        notices: detail.model.notices
        navigation: detail.navigation
        pane: pane
        onWritingGoesOn: writing.text?.forceActiveFocus()
    }
    Connections {
        id: writing

        /// Where the user wrote last, if it is there
        property Item text: null

        target: detail.Window.window

        function onActiveFocusItemChanged() {
            const item = detail.Window.activeFocusItem
            if (item instanceof TextEdit) text = item
        }
    }
    // A view belongs to one task or recording, with all that the user does in it
    Loader {
        id: view

        property bool hasLostKeyboard: false
        property var place: null

        function show() {
            sourceComponent = pane.kind === DetailPane.Packaging ? packaging
                            : pane.kind === DetailPane.Task ? task : nothing
        }

        anchors.fill: parent
        Component.onCompleted: show()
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
            navigation: detail.navigation
            viewModel: pane.task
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
