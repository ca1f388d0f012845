import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// One permission: what it is for, and whether it is there or how to get it.
RowLayout {
    id: row

    required property PermissionSetup permissions
    required property int kind      ///< PermissionSetup.AppPermissionKind
    required property int access    ///< PermissionSetup.State
    required property string title
    required property string detail
    required property string symbol
    /// Another kind of session has to begin first.
    readonly property bool isOutOfReach: kind === PermissionSetup.ScreenRecording && permissions.sessionObstacle
    property bool wasRequested: false
    readonly property string grantedText: AppText.bilingual("已开启", "Enabled")

    spacing: 0
    onAccessChanged: {
        if (wasRequested && access === PermissionSetup.Granted) ScreenReader.say(title + ": " + grantedText)
        wasRequested = access === PermissionSetup.Requesting
    }

    // From the top, which stays where it is: while texts wrap, the height changes more often than a layout follows.
    Icon {
        Layout.alignment: Qt.AlignTop
        Layout.margins: 14
        Layout.topMargin: 20
        implicitWidth: 20
        implicitHeight: 20
        name: row.symbol
        color: row.access === PermissionSetup.Granted ? Theme.green : Theme.accent
    }
    ColumnLayout {
        Layout.alignment: Qt.AlignTop
        Layout.topMargin: 12
        Layout.bottomMargin: 12
        spacing: 3

        Label {
            Layout.fillWidth: true
            text: row.title
            font.weight: Font.Medium
        }
        Label {
            Layout.fillWidth: true
            text: row.detail
            font: Theme.caption
            color: Theme.secondaryText
            wrapMode: Text.Wrap
        }
        Label {
            Layout.fillWidth: true
            text: row.permissions.reasonFor(row.kind)
            font: Theme.caption
            color: Theme.orange
            wrapMode: Text.Wrap
            visible: row.access === PermissionSetup.Unavailable
        }
    }
    RowLayout {
        Layout.alignment: Qt.AlignTop
        Layout.fillHeight: false
        Layout.margins: 14
        Layout.topMargin: 21
        spacing: 6
        visible: row.access === PermissionSetup.Granted || row.access === PermissionSetup.Requesting

        Icon {
            implicitWidth: 14
            implicitHeight: 14
            name: "checkmark.circle.fill"
            color: Theme.green
            visible: row.access === PermissionSetup.Granted
        }
        BusyIndicator {
            implicitWidth: 14
            implicitHeight: 14
            visible: row.access === PermissionSetup.Requesting
        }
        Label {
            text: row.access === PermissionSetup.Granted ? row.grantedText
                                                         : AppText.bilingual("正在请求…", "Requesting…")
            font.pointSize: Theme.caption.pointSize
            font.weight: Font.Medium
            color: row.access === PermissionSetup.Granted ? Theme.green : Theme.text
        }
    }
    Button {
        Layout.alignment: Qt.AlignTop
        Layout.margins: 14
        text: row.access === PermissionSetup.Unavailable ? AppText.bilingual("重新检查", "Recheck")
                                                         : AppText.bilingual("开启", "Enable")
        visible: (row.access === PermissionSetup.Missing || row.access === PermissionSetup.Unavailable)
                 && !row.isOutOfReach
        enabled: !row.permissions.isRequestingPermission
        Accessible.description: row.title
        onClicked: row.permissions.requestPermission(row.kind)
    }
}
