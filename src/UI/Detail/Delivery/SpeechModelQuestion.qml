import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The way to the speech model, with which the next recording is understood better.
Question {
    id: question

    required property AppModel model
    readonly property RuntimeResourceManager resources: model.runtimeResources
    readonly property bool isWaiting: ["awaitingConsent", "failed"].includes(resources.speechPhase)

    title: AppText.bilingual("让讲解识别得更准", "Understand Narration Better")
    message: resources.managesResources
        ? resources.speechMessage
        : AppText.bilingual("把 whisper.cpp 的模型文件“%1”（%2）放进岚序的文件夹，从下一次录制起就会使用。",
                            "Put the file “%1” of whisper.cpp (%2) into Pemble's folder. The next recording uses it.",
                            [folder.fileName, folder.fileSize])

    SpeechModelFolder {
        id: folder

        app: question.model
    }
    Button {
        text: AppText.bilingual("关闭", "Close")
        focus: true
        onClicked: question.close()
    }
    Button {
        text: AppText.bilingual("打开文件夹", "Open Folder")
        highlighted: true
        visible: !question.resources.managesResources
        onClicked: {
            folder.open()
            question.close()
        }
    }
    Button {
        text: AppText.bilingual("准备本机语音", "Prepare Speech")
        highlighted: true
        visible: question.resources.managesResources && question.isWaiting
        onClicked: {
            if (question.resources.speechPhase === "failed") question.resources.retry()
            else question.resources.approvePreparation(false)
        }
    }
}
