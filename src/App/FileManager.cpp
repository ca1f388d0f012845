#include "App/FileManager.h"

#include "Core/Text/AppText.h"
#include "Platform/DefaultApplications.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPointer>

namespace {

void tellPlace(const QString& path, Notices& notices) {
    notices.offer(AppText::bilingual(u"没有可用的文件管理器", u"There Is No File Manager"),
                  AppText::bilingual(u"位置：\n%1", u"You find it here:\n%1", {path}),
                  AppText::bilingual(u"复制位置", u"Copy Location"),
                  [path] { QGuiApplication::clipboard()->setText(path); });
}

}  // namespace

void FileManager::reveal(const QString& path, Notices& notices) {
    DefaultApplications::reveal(path, [path, notices = QPointer(&notices)] {
        if (notices) tellPlace(path, *notices);
    });
}

void FileManager::openFolder(const QString& path, Notices& notices) {
    if (!DefaultApplications::open(QUrl::fromLocalFile(path))) tellPlace(path, notices);
}
