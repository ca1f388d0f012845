import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// What asks for an answer in front of the main window.
Item {
    id: sheets

    required property AppModel model

    Popup {
        name: nameView.title
        isWanted: sheets.model.activity.isAwaitingTaskName
        isCalled: sheets.model.naming.isCalled
        modal: true
        focus: true
        closePolicy: Popup.NoAutoClose
        enabled: !sheets.model.activity.isTerminating

        contentItem: NewTaskNameView {
            id: nameView

            model: sheets.model
        }
    }
    RenameTaskView {
        model: sheets.model
    }
    MoveToTrashDialog {
        model: sheets.model
    }
    AIDataSharingQuestion {
        consent: sheets.model.aiDataSharingConsent
    }
    UpdateReminder {
        model: sheets.model
    }
    UpdateDialog {
        updates: sheets.model.updateService
    }
    NoticeAlert {
        notices: sheets.model.notices
    }
}
