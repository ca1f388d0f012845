import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// Asks for a new name of the selected task.
Popup {
    id: sheet

    required property AppModel model
    readonly property RevisionFlow revisions: model.revisions
    readonly property bool canMutate: model.activity.canMutateTaskLibraryStructure

    name: heading.text
    visible: revisions.isShowingRenameSheet
    modal: true
    focus: true
    closePolicy: Popup.CloseOnEscape
    enabled: !model.activity.isTerminating
    beginning: name
    onAboutToShow: name.selectAll()
    onClosed: revisions.cancelRename()

    contentItem: ColumnLayout {
        spacing: 18

        Heading {
            id: heading

            Layout.preferredWidth: 362
            text: AppText.bilingual("修改这项工作的名称", "Change This Workflow's Name")
            font: Theme.title2
            wrapMode: Text.Wrap
        }
        Label {
            Layout.preferredWidth: 362
            text: AppText.bilingual("会生成一个内外标题一致的新版本，原工作包仍然保留。",
                                    "This creates a new version whose inside and outside titles match. The original work bundle remains preserved.")
            font: Theme.callout
            color: Theme.secondaryText
            wrapMode: Text.Wrap
        }
        TextField {
            id: name

            Layout.fillWidth: true
            focus: true
            font: Theme.title3
            placeholderText: AppText.bilingual("例如：每周销售数据整理", "For example: Weekly sales data cleanup")
            Accessible.name: heading.text
            text: sheet.revisions.renameDraft
            // The library is busy for a moment now and then, which must not interrupt who writes
            onTextEdited: sheet.revisions.renameDraft = text
            onAccepted: if (save.enabled) save.clicked()
        }
        RowLayout {
            Layout.alignment: Qt.AlignRight
            spacing: Theme.spacing

            Button {
                text: AppText.bilingual("取消", "Cancel")
                onClicked: sheet.revisions.cancelRename()
            }
            Button {
                id: save

                text: AppText.bilingual("保存为新版本", "Save as New Version")
                highlighted: true
                enabled: sheet.canMutate && sheet.revisions.hasRenameDraft
                onClicked: sheet.revisions.commitRename()
            }
        }
    }
}
