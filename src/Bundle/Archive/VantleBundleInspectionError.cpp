#include "Bundle/Archive/VantleBundleInspectionError.h"

using namespace Qt::StringLiterals;

VantleBundleInspectionError VantleBundleInspectionError::invalidBundle(const QString& message) {
    return {Kind::invalidBundle, u"Invalid work bundle: "_s + message};
}

VantleBundleInspectionError VantleBundleInspectionError::missingEntry(const QString& path) {
    return {Kind::missingEntry, u"The bundle is missing "_s + path + u'.'};
}

VantleBundleInspectionError VantleBundleInspectionError::unreadableEntry(const QString& path) {
    return {Kind::unreadableEntry, u"The bundle entry could not be read: "_s + path};
}

VantleBundleInspectionError VantleBundleInspectionError::entryTooLarge(const QString& path, qint64 maximumBytes) {
    return {Kind::entryTooLarge, u"The bundle entry "_s + path + u" exceeds the "_s + QString::number(maximumBytes) +
                                     u"-byte inspection limit."_s};
}

VantleBundleInspectionError VantleBundleInspectionError::checksumInventoryInvalid(const QString& detail) {
    return {Kind::checksumInventoryInvalid, u"The checksum inventory is invalid: "_s + detail};
}

VantleBundleInspectionError VantleBundleInspectionError::checksumMismatch(const QString& path) {
    return {Kind::checksumMismatch, u"The bundle entry failed its SHA-256 check: "_s + path};
}

VantleBundleInspectionError VantleBundleInspectionError::duplicateAssetID(const QString& id) {
    return {Kind::duplicateAssetID, u"The asset inventory contains a duplicate id: "_s + id};
}

VantleBundleInspectionError VantleBundleInspectionError::duplicateAssetRelativePath(const QString& path) {
    return {Kind::duplicateAssetRelativePath, u"The asset inventory contains a duplicate relative path: "_s + path};
}

VantleBundleInspectionError VantleBundleInspectionError::invalidAssetRelativePath(const QString& path) {
    return {Kind::invalidAssetRelativePath, u"The asset inventory contains an unsafe relative path: "_s + path};
}

VantleBundleInspectionError VantleBundleInspectionError::inconsistentAssetEntry(const QString& path,
                                                                                AssetRecord::Status status) {
    return {Kind::inconsistentAssetEntry,
            u"The asset inventory status "_s + rawValue(status) + u" is inconsistent with ZIP entry "_s + path + u'.'};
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
    return {Kind::archiveChanged, u"The source bundle changed after it was inspected. Re-open it before continuing."_s};
}
