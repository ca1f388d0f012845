import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// A background job that has no task yet.
Item {
    id: view

    required property var row

    signal showRequested
    signal resumeRequested

    implicitHeight: content.implicitHeight + 18
    Accessible.role: Accessible.ListItem
    Accessible.name: row.title
    Accessible.description: row.errorMessage || row.phase

    Rectangle {
        anchors.fill: parent
        anchors.leftMargin: 8
        anchors.rightMargin: 8
        radius: Theme.radius
        color: Qt.alpha(Theme.accent, 0.13)
        visible: view.row.isSelected
    }
    ColumnLayout {
        id: content

        x: 18
        y: 9
        width: parent.width - 36
        spacing: 6

        Label {
            Layout.fillWidth: true
            text: view.row.title
            font: Theme.headline
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
        }
        BackgroundJobStatus {
            Layout.fillWidth: true
            job: view.row
            onResumeRequested: view.resumeRequested()
        }
        Label {
            Layout.fillWidth: true
            text: view.row.errorMessage
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
            maximumLineCount: 3
            elide: Text.ElideRight
            visible: text
        }
        Label {
            Layout.fillWidth: true
            text: view.row.keptUntil
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
            visible: text
        }
        Button {
            text: AppText.bilingual("查看材料", "View Materials")
            subject: view.row.title
            font: Theme.caption
            verticalPadding: 4
            onClicked: view.showRequested()
        }
    }
}
