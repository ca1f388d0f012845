import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

Rectangle {
    color: Theme.sidebar

    ColumnLayout {
        anchors.fill: parent
        spacing: 0

        Label {
            Layout.margins: 14
            Layout.bottomMargin: 12
            text: AppText.bilingual("工作包", "Work Bundles")
            font: Theme.title2
            Accessible.role: Accessible.Heading
        }
        Rectangle {
            Layout.fillWidth: true
            implicitHeight: 1
            color: Theme.separator
        }
        Label {
            Layout.fillWidth: true
            Layout.margins: 14
            text: AppText.bilingual("完成的工作包会出现在这里", "Completed bundles appear here")
            font: Theme.callout
            color: Theme.secondaryText
            wrapMode: Text.Wrap
        }
        Item {
            Layout.fillHeight: true
        }
    }
}
