import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// What a recording needs, and what it captures.
ColumnLayout {
    id: view

    required property AppModel model
    readonly property PermissionSetup permissions: model.permissions
    readonly property RuntimeResourceManager resources: model.runtimeResources

    spacing: 20

    SpeechModelQuestion {
        id: speechModel

        model: view.model
        isFirst: true
    }
    // The user may come back from where something was changed.
    Connections {
        target: Qt.application
        function onStateChanged() {
            if (Qt.application.state !== Qt.ApplicationActive) return
            view.permissions.refresh()
            if (view.resources.lacksSpeech) view.resources.retry()
        }
    }

    RowLayout {
        spacing: Theme.spacing
        visible: obstacle.text

        Icon {
            Layout.alignment: Qt.AlignTop
            implicitWidth: 20
            implicitHeight: 20
            name: "exclamationmark.triangle.fill"
            color: Theme.orange
        }
        Label {
            id: obstacle

            Layout.fillWidth: true
            text: view.permissions.sessionObstacle
            wrapMode: Text.Wrap
        }
    }
    SettingsGroup {
        title: AppText.bilingual("采集权限", "Capture Access")
        note: AppText.bilingual("明确开始后采集画面、口述、前台窗口与剪贴板上下文，停止即结束。跳过已知密码管理器和敏感剪贴板；请在录制前关闭或避开网页及其他敏感内容。",
                                "After you explicitly start, screen, narration, foreground window, and clipboard context are captured until stopped. Known password managers and sensitive clipboard data are skipped; close or avoid sensitive webpages and other content before recording.")

        PermissionSetupRow {
            permissions: view.permissions
            kind: PermissionSetup.ScreenRecording
            access: permissions.screenRecording
            title: AppText.bilingual("屏幕录制", "Screen Recording")
            detail: AppText.bilingual("采集任务相关关键画面。", "Capture task-relevant keyframes.")
            symbol: "rectangle.on.rectangle"
        }
        SettingsSeparator {}
        PermissionSetupRow {
            permissions: view.permissions
            kind: PermissionSetup.Microphone
            access: permissions.microphone
            title: AppText.bilingual("麦克风", "Microphone")
            detail: AppText.bilingual("录制会话中的口述。", "Record narration during a session.")
            symbol: "mic.fill"
        }
        SettingsSeparator {}
        PermissionSetupRow {
            permissions: view.permissions
            kind: PermissionSetup.Accessibility
            access: permissions.accessibility
            title: AppText.bilingual("辅助功能", "Accessibility")
            detail: permissions.accessibilityAdvice ||
                    AppText.bilingual("按住 Control＋双指点击或拖框标重点；普通右键仍为系统菜单。",
                                      "Hold Control + secondary click or drag to mark; ordinary right-clicks keep the system menu.")
            symbol: "accessibility"
        }
        SettingsSeparator {
            visible: speech.visible || lack.visible
        }
        RowLayout {
            id: lack

            Layout.margins: 14
            spacing: 14
            visible: view.resources.lacksSpeech

            Label {
                Layout.fillWidth: true
                text: AppText.bilingual("这台电脑还不能把你的讲解变成文字，需要先添加语音模型。没有它也能录制，录完后由你写下任务。",
                                        "This computer can't turn what you explain into text yet: it needs a speech model. You can record without one, and write the task yourself.")
                wrapMode: Text.Wrap
            }
            Button {
                text: AppText.bilingual("添加语音模型…", "Add Speech Model…")
                onClicked: speechModel.open()
            }
        }
        RuntimeResourceProgressView {
            id: speech

            Layout.margins: 14
            resources: view.resources
            showsSpeechPurpose: true
        }
    }
    RowLayout {
        spacing: Theme.spacing

        Button {
            id: refresh

            property bool isAwaited: false

            text: AppText.bilingual("刷新状态", "Refresh Status")
            icon.name: "arrow.clockwise"
            onClicked: {
                isAwaited = true
                view.permissions.refresh()
            }

            Connections {
                target: view.permissions
                enabled: refresh.isAwaited
                function onRefreshed() {
                    refresh.isAwaited = false
                    ScreenReader.say(view.permissions.missing()
                                     || AppText.bilingual("所需权限都已开启。", "All permissions that are needed are on."))
                }
            }
        }
        Button {
            text: AppText.bilingual("完成必要设置", "Finish Required Setup")
            icon.name: "checkmark.circle.fill"
            highlighted: true
            visible: view.permissions.hasCorePermissions && view.permissions.isShowingOnboarding
            onClicked: view.permissions.completeOnboarding()
        }
    }
}
