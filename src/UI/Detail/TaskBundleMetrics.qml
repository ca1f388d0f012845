import QtQuick
import QtQuick.Layouts
import Brivanta.Style
import Brivanta.UI

/// What the work bundle holds, in four numbers.
GridLayout {
    id: grid

    required property TaskBundleDetailViewModel viewModel

    columns: width >= 4 * 150 + 3 * columnSpacing ? 4 : 2
    columnSpacing: 10
    rowSpacing: 10
    Accessible.role: Accessible.Grouping
    Accessible.name: AppText.bilingual("工作包内容统计", "Work bundle content summary")

    Repeater {
        model: grid.viewModel.changes.metrics

        Rectangle {
            id: card

            required property var modelData

            Layout.fillWidth: true
            Layout.fillHeight: true
            Layout.preferredWidth: 150
            implicitHeight: texts.implicitHeight + 22
            radius: 10
            color: Theme.sidebar
            Accessible.role: Accessible.StaticText
            Accessible.name: [modelData.title, modelData.value, modelData.detail].join(" ")

            Icon {
                x: 12
                y: 13
                name: card.modelData.symbol
                color: Theme.accent
            }
            Column {
                id: texts

                x: 38
                y: 11
                width: parent.width - x - 10
                spacing: 2

                Label {
                    width: parent.width
                    text: card.modelData.title
                    font: Theme.caption
                    color: Theme.secondaryText
                    elide: Text.ElideRight
                    Accessible.ignored: true
                }
                Label {
                    width: parent.width
                    text: card.modelData.value
                    font: Theme.headline
                    wrapMode: Text.Wrap
                    maximumLineCount: 2
                    Accessible.ignored: true
                }
                // Has its place also while it is empty: what lies below stays under the pointer
                Label {
                    width: parent.width
                    text: card.modelData.detail
                    font: Theme.caption2
                    color: Theme.secondaryText
                    elide: Text.ElideRight
                    Accessible.ignored: true

                    HoverHandler {
                        id: pointer
                    }
                    ToolTip.visible: pointer.hovered && truncated
                    ToolTip.text: text
                    ToolTip.delay: Theme.toolTipDelay
                }
            }
        }
    }
}
