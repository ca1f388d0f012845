import QtQuick
import QtQuick.Controls
import QtQuick.Layouts
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The model that organises recordings, and the user's key for it.
SettingsGroup {
    id: view

    required property ModelSetup setup
    required property OrvelWorkbenchNavigation navigation

    /// The saved one, until the user does something here.
    property string selectedModelID: setup.configuredLLMModelID || (setup.models[0]?.id ?? "")
    readonly property var selectedModel: setup.models.find(model => model.id === selectedModelID)
    readonly property bool selectedModelHasSavedKey: setup.hasConfiguredLLMAPIKey
                                                     && setup.configuredLLMModelID === selectedModelID

    /// There is an answer to what the user did. It may lie below the visible part of the page.
    signal answerShown(answer: Item)

    function keepSelection() {
        selectedModelID = selectedModelID
    }

    title: AppText.bilingual("自己的模型", "Your Model")
    onSelectedModelIDChanged: key.clear()
    Component.onCompleted: {
        setup.refreshLLMConfigurationStatus()
        setup.refreshModelCatalog()
        key.focusIfRequested()
    }

    Connections {
        target: view.setup
        function onSaved() {
            if (!key.isEditedSince) key.clear()
        }
    }
    Connections {
        target: view.Window.window
        enabled: key.isAwaited
        property real lastPlace: NaN

        function onFrameSwapped() {
            const place = keyButtons.mapToItem(null, 0, 0).y
            const isPlaced = place === lastPlace
            lastPlace = isPlaced ? NaN : place
            if (!isPlaced) {
                target.update()
                return
            }
            key.isAwaited = false
            key.forceActiveFocus(Qt.OtherFocusReason)
            view.answerShown(keyButtons)
        }
    }
    Connections {
        target: view.navigation
        function onApiKeyFocusRequestIDChanged() {
            key.focusIfRequested()
        }
    }

    RowLayout {
        Layout.margins: 14

        Label {
            Layout.fillWidth: true
            text: AppText.bilingual("模型", "Model")
        }
        Button {
            id: modelButton

            text: view.selectedModel?.name ?? view.selectedModelID
            icon.name: "chevron.down"
            icon.width: 12
            icon.height: 12
            Accessible.name: AppText.bilingual("模型", "Model") + " " + text
            onClicked: {
                picker.open()
                view.setup.refreshModelCatalog()
            }

            ModelCatalogPicker {
                id: picker

                setup: view.setup
                selectedModelID: view.selectedModelID
                onChosen: id => view.selectedModelID = id
            }
        }
    }
    SettingsSeparator {}
    RowLayout {
        Layout.margins: 14
        visible: view.selectedModel !== undefined

        Label {
            Layout.fillWidth: true
            text: AppText.bilingual("厂商", "Provider")
        }
        Label {
            text: view.selectedModel?.provider ?? ""
            color: Theme.secondaryText
        }
    }
    SettingsSeparator {
        visible: view.selectedModel !== undefined
    }
    RowLayout {
        Layout.margins: 14
        spacing: 14

        Label {
            text: AppText.bilingual("API Key（接口密钥）", "API Key")
        }
        TextField {
            id: key

            /// The user was led here, but the page still takes its shape.
            property bool isAwaited: false
            /// The user has gone on writing while the last key was being saved.
            property bool isEditedSince: false
            /// Every program that may read the screen gets what is called `text`, so here that is only the dots.
            readonly property string text: displayText

            function entered(): string {
                return getText(0, length)
            }
            function focusIfRequested() {
                isAwaited = view.navigation.isApiKeyFocusRequested
                Window.window?.update()
            }

            Layout.fillWidth: true
            echoMode: TextInput.Password
            inputMethodHints: Qt.ImhSensitiveData | Qt.ImhNoPredictiveText | Qt.ImhNoAutoUppercase
            placeholderText: view.selectedModelHasSavedKey
                             ? AppText.bilingual("已保存；输入新 Key 才会替换", "Saved; enter a new key only to replace it")
                             : AppText.bilingual("粘贴厂商提供的 Key", "Paste the key from your provider")
            Accessible.name: AppText.bilingual("API Key（接口密钥）", "API Key")
            // Qt hides the name of a field with this mark. Its hidden text marks it as a password all the same.
            Accessible.onPasswordEditChanged: Accessible.passwordEdit = false
            onTextEdited: {
                isEditedSince = true
                view.keepSelection()
            }
            onAccepted: if (saveButton.enabled) saveButton.clicked()
        }
    }
    RowLayout {
        id: keyButtons

        Layout.margins: 14
        Layout.topMargin: 0
        spacing: 10

        Button {
            id: saveButton

            text: AppText.bilingual("保存密钥", "Save Key")
            icon.name: "key.fill"
            highlighted: true
            enabled: view.selectedModelID && key.entered().trim() && !view.setup.isChangingLLMConfiguration
            onClicked: {
                status.isAnswer = true
                key.forceActiveFocus()  // this button is of no use afterwards
                key.isEditedSince = false
                view.setup.saveLLMConfiguration(view.selectedModelID, key.entered())
            }
        }
        Button {
            text: AppText.bilingual("测试连接", "Test Connection")
            icon.name: "bolt.horizontal.circle"
            enabled: view.selectedModelHasSavedKey
            isBusy: view.setup.isTestingLLMConfiguration
            onClicked: {
                status.isAnswer = true
                view.setup.testLLMConfiguration()
            }
        }
        BusyIndicator {
            implicitWidth: 16
            implicitHeight: 16
            visible: view.setup.isTestingLLMConfiguration
        }
        Item {
            Layout.fillWidth: true
        }
        Button {
            text: AppText.bilingual("移除 Key", "Remove Key")
            isDestructive: true
            flat: true
            visible: view.selectedModelHasSavedKey
            enabled: !view.setup.isChangingLLMConfiguration
            onClicked: {
                view.keepSelection()
                status.isAnswer = true
                key.forceActiveFocus()
                key.clear()
                view.setup.removeLLMConfiguration()
            }
        }
    }
    RowLayout {
        id: status

        readonly property bool isGood: view.selectedModelHasSavedKey && !view.setup.isFailureMessage
        /// The user has done something since the page was opened.
        property bool isAnswer: false

        function showAnswer() {
            if (isAnswer && visible) view.answerShown(status)
        }

        Layout.margins: 14
        Layout.topMargin: 0
        spacing: 6
        visible: view.setup.llmConfigurationMessage
        // By then it has its place. The height of one line it may have had before
        onYChanged: showAnswer()
        onHeightChanged: showAnswer()

        Icon {
            Layout.alignment: Qt.AlignTop
            implicitWidth: 14
            implicitHeight: 14
            name: status.isGood ? "checkmark.shield.fill" : "info.circle.fill"
            color: status.isGood ? Theme.green : Theme.secondaryText
        }
        Announcement {
            Layout.fillWidth: true
            text: view.setup.llmConfigurationMessage
            isNews: status.isAnswer
            isAwaited: view.setup.isTestingLLMConfiguration || view.setup.isChangingLLMConfiguration
            onTextChanged: status.showAnswer()
            font: Theme.caption
            color: status.isGood ? Theme.green : Theme.secondaryText
            wrapMode: Text.Wrap
        }
    }
}
