import QtQuick
import QtQuick.Controls

/// The task library beside the work bundle that is selected in it.
SplitView {
    TaskLibrarySidebar {
        SplitView.minimumWidth: 292
        SplitView.preferredWidth: 320
        SplitView.maximumWidth: 360
    }
    TaskLibraryDetail {
        SplitView.fillWidth: true
    }
}
