import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// What is said in a recording that the user has added, for them to correct.
TextArea {
    id: field

    required property TaskBundleChanges changes
    /// Its `id`, its `name`, and the `words`, if somebody knows them
    required property var recording

    Layout.fillWidth: true
    text: recording.words ?? ""
    font: Theme.callout
    readOnly: changes.obstacles.change
    visible: recording.words !== undefined
    Accessible.name: AppText.bilingual("%1 中说的话", "What is said in %1", [recording.name])
    Accessible.description: changes.obstacles.change
    Keys.onTabPressed: nextItemInFocusChain(true).forceActiveFocus(Qt.TabFocusReason)
    Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
    onTextChanged: if (activeFocus && text !== recording.words) changes.correctWords(recording.id, text)
}
