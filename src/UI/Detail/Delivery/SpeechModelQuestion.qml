import QtQuick
import QtQuick.Controls
import Brivanta.App
import Brivanta.Style
import Brivanta.UI

/// The way to the speech model, with which the next recording is understood, or understood better.
Question {
    id: question

    required property AppModel model
    required property bool isFirst  ///< nothing has understood the user so far
    readonly property RuntimeResourceManager resources: model.runtimeResources
    readonly property bool isWaiting: ["awaitingConsent", "failed"].includes(resources.speechPhase)

    /// Since it opened
    property bool isCopied: false

    /// For whoever can do them
    readonly property string steps: AppText.bilingual(
        "岚序需要一个免费的语音模型文件（%2），要手动下载。\n\n"
        + "1. 用 whisper.cpp 项目的下载脚本取得它：\ndownload-ggml-model.sh %3\n"
        + "2. 把得到的文件“%1”放进岚序的文件夹。从下一次录制起就会使用。",
        "Pemble needs a speech model for this: a free file of %2, which has to be downloaded by hand.\n\n"
        + "1. Get it with the download script of the whisper.cpp project:\ndownload-ggml-model.sh %3\n"
        + "2. Put the file “%1” into Pemble's folder. The next recording uses it.",
        [folder.fileName, folder.fileSize, folder.modelName])

    title: isFirst ? AppText.bilingual("添加语音模型", "Add a Speech Model")
                   : AppText.bilingual("让讲解识别得更准", "Understand Narration Better")
    message: resources.managesResources
        ? resources.speechMessage
        : steps + "\n\n" + AppText.bilingual("不熟悉这些步骤？复制这段说明，发给帮你管理电脑的人。",
            "Is this new to you? Copy these steps, and send them to whoever looks after your computer.")

    onAboutToShow: isCopied = false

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
        text: question.isCopied ? AppText.bilingual("说明已复制", "Steps Copied") : AppText.bilingual("复制说明", "Copy Steps")
        visible: !question.resources.managesResources
        onClicked: {
            folder.copy(question.steps)
            question.isCopied = true
            ScreenReader.say(text)
        }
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
