#include "Bundle/Library/TaskLibraryError.h"

#include "Core/Text/AppText.h"
#include "Core/Uuid.h"

bool TaskLibraryError::isLibraryAbsent(const std::exception_ptr& error) {
    try {
        if (error) std::rethrow_exception(error);
    } catch (const TaskLibraryError& refusal) {
        return refusal.kind() == Kind::libraryAbsent;
    } catch (...) {
        return false;
    }
    return false;
}

TaskLibraryError TaskLibraryError::taskNotFound(const QUuid& id) {
    return {Kind::taskNotFound, AppText::bilingual(u"找不到这个工作包，它的文件可能已被移动或删除。",
                                                   u"Work Bundle not found: %1", {uuidText(id)})};
}

TaskLibraryError TaskLibraryError::bundleMissing(const QString& path) {
    return {Kind::bundleMissing,
            AppText::bilingual(u"工作包的文件不见了：%1", u"Work Bundle file is missing: %1", {path})};
}

TaskLibraryError TaskLibraryError::unsafeLibraryEntry(const QString& pathOrName) {
    return {Kind::unsafeLibraryEntry,
            AppText::bilingual(u"任务库拒绝了不安全的文件或记录：%1",
                               u"Task Library rejected an unsafe file or record: %1", {pathOrName})};
}

TaskLibraryError TaskLibraryError::invalidLayoutMove(const QString& reason) {
    return {Kind::invalidLayoutMove,
            AppText::bilingual(u"不能把任务移到那里。", u"Task Library rejected an invalid list move: %1", {reason})};
}

TaskLibraryError TaskLibraryError::pasteboardRejected() {
    return {Kind::pasteboardRejected, AppText::bilingual(u"系统剪贴板没有接受这个 ZIP 文件。",
                                                         u"The system pasteboard did not accept the ZIP file.")};
}

TaskLibraryError TaskLibraryError::archiveChangedAfterValidation() {
    return {Kind::archiveChangedAfterValidation,
            AppText::bilingual(u"工作包在校验后发生了变化。请重新打开它，再复制。",
                               u"The work bundle changed after validation. Re-open it before preparing the "
                               u"clipboard.")};
}

TaskLibraryError TaskLibraryError::vantleClipboardAuthorizationExpired() {
    return {Kind::vantleClipboardAuthorizationExpired,
            AppText::bilingual(u"工作包的校验已经过期。请重新打开它，再复制完整请求。",
                               u"The validated Work Bundle clipboard authorization expired. Re-open the Work Bundle "
                               u"before copying its complete request again.")};
}

TaskLibraryError TaskLibraryError::revisionStagingMustBeOutsideLibrary() {
    return {Kind::revisionStagingMustBeOutsideLibrary,
            QStringLiteral("A derived bundle must be staged outside Task Library before the library transaction "
                           "begins.")};
}

TaskLibraryError TaskLibraryError::libraryAbsent(const QString& folder) {
    return {Kind::libraryAbsent,
            AppText::bilingual(u"任务库不在它的文件夹里：%1\n\n如果它在另一个磁盘上，请接上那个磁盘，再重新打开岚序。",
                               u"The task library is not in its folder: %1\n\nIf it lies on another disk, connect that "
                               u"disk and start Pemble again.",
                               {folder})};
}
