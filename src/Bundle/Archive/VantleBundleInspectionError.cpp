#include "Bundle/Archive/VantleBundleInspectionError.h"

VantleBundleInspectionError VantleBundleInspectionError::invalidBundle(const QString& message) {
    return {Kind::invalidBundle, QStringLiteral("Invalid work bundle: ") + message};
}

VantleBundleInspectionError VantleBundleInspectionError::missingEntry(const QString& path) {
    return {Kind::missingEntry, QStringLiteral("The bundle is missing ") + path + u'.'};
}

VantleBundleInspectionError VantleBundleInspectionError::unreadableEntry(const QString& path) {
    return {Kind::unreadableEntry, QStringLiteral("The bundle entry could not be read: ") + path};
}

VantleBundleInspectionError VantleBundleInspectionError::entryTooLarge(const QString& path, qint64 maximumBytes) {
    return {Kind::entryTooLarge, QStringLiteral("The bundle entry ") + path + QStringLiteral(" exceeds the ") +
                                     QString::number(maximumBytes) + QStringLiteral("-byte inspection limit.")};
}

VantleBundleInspectionError VantleBundleInspectionError::checksumInventoryInvalid(const QString& detail) {
    return {Kind::checksumInventoryInvalid, QStringLiteral("The checksum inventory is invalid: ") + detail};
}

VantleBundleInspectionError VantleBundleInspectionError::checksumMismatch(const QString& path) {
    return {Kind::checksumMismatch, QStringLiteral("The bundle entry failed its SHA-256 check: ") + path};
}

VantleBundleInspectionError VantleBundleInspectionError::duplicateAssetID(const QString& id) {
    return {Kind::duplicateAssetID, QStringLiteral("The asset inventory contains a duplicate id: ") + id};
}

VantleBundleInspectionError VantleBundleInspectionError::duplicateAssetRelativePath(const QString& path) {
    return {Kind::duplicateAssetRelativePath,
            QStringLiteral("The asset inventory contains a duplicate relative path: ") + path};
}

VantleBundleInspectionError VantleBundleInspectionError::invalidAssetRelativePath(const QString& path) {
    return {Kind::invalidAssetRelativePath,
            QStringLiteral("The asset inventory contains an unsafe relative path: ") + path};
}

VantleBundleInspectionError VantleBundleInspectionError::mediaNotFound(const QString& assetID) {
    return {Kind::mediaNotFound, QStringLiteral("No media asset has id ") + assetID + u'.'};
}

VantleBundleInspectionError VantleBundleInspectionError::mediaNotMaterialized(const QString& assetID) {
    return {Kind::mediaNotMaterialized,
            QStringLiteral("Media asset ") + assetID +
                QStringLiteral(" is represented only by metadata and cannot be extracted.")};
}

VantleBundleInspectionError VantleBundleInspectionError::unsupportedMediaOperation(const QString& message) {
    return {Kind::unsupportedMediaOperation, message};
}

VantleBundleInspectionError VantleBundleInspectionError::processFailed(const QString& executable, qint32 status,
                                                                       const QString& message) {
    return {Kind::processFailed, executable + QStringLiteral(" failed with status ") + QString::number(status) +
                                     QStringLiteral(": ") + message};
}

VantleBundleInspectionError VantleBundleInspectionError::processTimedOut(const QString& executable, double seconds) {
    return {Kind::processTimedOut, executable + QStringLiteral(" exceeded its ") + QString::number(seconds, 'f', 1) +
                                       QStringLiteral("-second deadline.")};
}

VantleBundleInspectionError VantleBundleInspectionError::archiveChanged() {
    return {Kind::archiveChanged,
            QStringLiteral("The source bundle changed after it was inspected. Re-open it before continuing.")};
}
