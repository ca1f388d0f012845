#include "UI/Detail/Delivery/SpeechModelFolder.h"

#include "App/FileManager.h"
#include "Capture/Transcription/SpeechModel.h"
#include "Core/Files/Folders.h"
#include "Core/Text/ValueTexts.h"

#include <QClipboard>
#include <QGuiApplication>

QString SpeechModelFolder::fileName() { return SpeechModel().fileName; }

QString SpeechModelFolder::fileSize() { return AppText::fileSize(SpeechModel().byteCount); }

QString SpeechModelFolder::modelName() {
    // "ggml-NAME.bin"
    return fileName().section(u'.', 0, 0).section(u'-', 1);
}

void SpeechModelFolder::copy(const QString& steps) const {
    QGuiApplication::clipboard()->setText(steps + QStringLiteral("\n\n") + app_->folders().speechModel());
}

void SpeechModelFolder::open() const {
    try {
        const QString folder = app_->folders().speechModel();
        Files::ensureFolder(folder);
        FileManager::openFolder(folder, *app_->notices());
    } catch (const Error&) {
        app_->notices()->present(std::current_exception(),
                                 AppText::bilingual(u"无法打开文件夹", u"Could Not Open the Folder"));
    }
}
