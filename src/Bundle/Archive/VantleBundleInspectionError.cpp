#include "Bundle/Archive/VantleBundleInspectionError.h"

#include "Core/Text/AppText.h"

using namespace Qt::StringLiterals;

VantleBundleInspectionError VantleBundleInspectionError::invalidBundle(const QString& message) {
    return {Kind::invalidBundle, AppText::bilingual(u"工作包内容无效。", u"Invalid work bundle: %1", {message})};
}

VantleBundleInspectionError VantleBundleInspectionError::missingEntry(const QString& path) {
    return {Kind::missingEntry, AppText::bilingual(u"工作包里缺少 %1。", u"The bundle is missing %1.", {path})};
}

VantleBundleInspectionError VantleBundleInspectionError::unreadableEntry(const QString& path) {
    return {Kind::unreadableEntry,
            AppText::bilingual(u"无法读取工作包里的文件：%1", u"The bundle entry could not be read: %1", {path})};
}

VantleBundleInspectionError VantleBundleInspectionError::entryTooLarge(const QString& path, qint64 maximumBytes) {
    return {Kind::entryTooLarge,
            AppText::bilingual(u"工作包里的文件过大：%1，上限为 %2 字节。",
                               u"The bundle entry %1 exceeds the %2-byte inspection limit.", {path, maximumBytes})};
}

VantleBundleInspectionError VantleBundleInspectionError::checksumInventoryInvalid(const QString& detail) {
    return {Kind::checksumInventoryInvalid,
            AppText::bilingual(u"工作包的校验清单无效。", u"The checksum inventory is invalid: %1", {detail})};
}

VantleBundleInspectionError VantleBundleInspectionError::checksumMismatch(const QString& path) {
    return {Kind::checksumMismatch, AppText::bilingual(u"工作包里的文件没有通过 SHA-256 校验：%1",
                                                       u"The bundle entry failed its SHA-256 check: %1", {path})};
}

VantleBundleInspectionError VantleBundleInspectionError::duplicateAssetID(const QString& id) {
    return {Kind::duplicateAssetID, AppText::bilingual(u"工作包的素材清单里有重复的标识：%1",
                                                       u"The asset inventory contains a duplicate id: %1", {id})};
}

VantleBundleInspectionError VantleBundleInspectionError::duplicateAssetRelativePath(const QString& path) {
    return {Kind::duplicateAssetRelativePath,
            AppText::bilingual(u"工作包的素材清单里有重复的路径：%1",
                               u"The asset inventory contains a duplicate relative path: %1", {path})};
}

VantleBundleInspectionError VantleBundleInspectionError::invalidAssetRelativePath(const QString& path) {
    return {Kind::invalidAssetRelativePath,
            AppText::bilingual(u"工作包的素材清单里有不安全的路径：%1",
                               u"The asset inventory contains an unsafe relative path: %1", {path})};
}

VantleBundleInspectionError VantleBundleInspectionError::inconsistentAssetEntry(const QString& path,
                                                                                AssetRecord::Status status) {
    return {Kind::inconsistentAssetEntry,
            AppText::bilingual(u"工作包的素材清单与 ZIP 里的文件不符：%2。",
                               u"The asset inventory status %1 is inconsistent with ZIP entry %2.",
                               {rawValue(status), path})};
}

VantleBundleInspectionError VantleBundleInspectionError::mediaNotFound(const QString& assetID) {
    return {Kind::mediaNotFound, u"No media asset has id "_s + assetID + u'.'};
}

VantleBundleInspectionError VantleBundleInspectionError::mediaNotMaterialized(const QString& assetID) {
    return {Kind::mediaNotMaterialized,
            u"Media asset "_s + assetID + u" is represented only by metadata and cannot be extracted."_s};
}

VantleBundleInspectionError VantleBundleInspectionError::unsupportedMediaOperation(const QString& message) {
    return {Kind::unsupportedMediaOperation, message};
}

VantleBundleInspectionError VantleBundleInspectionError::processFailed(const QString& executable, qint32 status,
                                                                       const QString& message) {
    return {Kind::processFailed, executable + u" failed with status "_s + QString::number(status) + u": "_s + message};
}

VantleBundleInspectionError VantleBundleInspectionError::processTimedOut(const QString& executable, double seconds) {
    return {Kind::processTimedOut,
            executable + u" exceeded its "_s + QString::number(seconds, 'f', 1) + u"-second deadline."_s};
}

VantleBundleInspectionError VantleBundleInspectionError::archiveChanged() {
    return {Kind::archiveChanged,
            AppText::bilingual(u"工作包在检查后发生了变化，请重新打开再继续。",
                               u"The source bundle changed after it was inspected. Re-open it before continuing.")};
}
