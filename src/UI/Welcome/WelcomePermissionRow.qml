import QtQuick
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// One permission on the whiteboard: what it is for, and whether it is there.
Rectangle {
    id: row

    required property int access    ///< PermissionSetup.State
    required property string title
    required property string detail
    required property string symbol
    property bool isCurrent: false      ///< the next one that is asked for
    property var handwriting: AppTypography.welcomeBoardFont
    property string grantedText: AppText.bilingual("已准备", "Ready")

    readonly property bool isGranted: access === PermissionSetup.Granted
    readonly property bool isUnavailable: access === PermissionSetup.Unavailable
    readonly property color statusColor: isGranted ? WelcomeBoardPalette.readyGreen
                                         : isUnavailable ? WelcomeBoardPalette.orange
                                         : isCurrent ? WelcomeBoardPalette.markerBlue : WelcomeBoardPalette.ink(0.68)

    implicitHeight: content.implicitHeight + 12
    radius: 12
    color: isCurrent ? Qt.alpha(WelcomeBoardPalette.markerBlue, 0.09) : "#47ffffff"
    border.color: Qt.alpha(WelcomeBoardPalette.markerBlue, 0.42)
    border.width: isCurrent ? 1.5 : 0
    Accessible.role: Accessible.StaticText
    Accessible.name: ScreenReader.sentences([title, detail, status.text])

    RowLayout {
        id: content

        anchors.fill: parent
        anchors.leftMargin: 12
        anchors.rightMargin: 12
        spacing: 11

        Icon {
            Layout.rightMargin: 6
            implicitWidth: 22
            implicitHeight: 22
            name: row.symbol
            color: row.isGranted ? WelcomeBoardPalette.readyGreen : WelcomeBoardPalette.markerBlue
        }
        ColumnLayout {
            spacing: 2

            WelcomeBoardText {
                Layout.fillWidth: true
                text: row.title
                handwriting: row.handwriting
                size: 17
                isBold: true
            }
            WelcomeBoardText {
                Layout.fillWidth: true
                text: row.detail
                handwriting: row.handwriting
                size: 13
                color: WelcomeBoardPalette.ink(0.68)
                wrapMode: Text.Wrap
                maximumLineCount: 2
            }
        }
        Icon {
            implicitWidth: 13
            implicitHeight: 13
            name: row.isGranted ? "checkmark.circle.fill"
                  : row.isUnavailable ? "exclamationmark.triangle.fill"
                  : row.isCurrent ? "arrow.right.circle.fill" : "circle"
            color: row.statusColor
        }
        Text {
            id: status

            Layout.leftMargin: -5
            text: row.isGranted ? row.grantedText
                  : row.access === PermissionSetup.Requesting ? AppText.bilingual("正在请求", "Requesting")
                  : row.isUnavailable ? AppText.bilingual("暂不可用", "Unavailable")
                  : row.isCurrent ? AppText.bilingual("下一项", "Next") : AppText.bilingual("待准备", "Not Ready")
            color: row.statusColor
            font: Qt.font({family: Theme.body.family, pixelSize: 12, weight: Font.DemiBold})
        }
    }
}
