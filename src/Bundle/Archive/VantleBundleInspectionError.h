#pragma once

#include "Core/Error.h"
#include "Core/Models/Session/AssetRecord.h"

/// A work bundle could not be read, or is not what it says it is.
class VantleBundleInspectionError final : public Error {
  public:
    enum class Kind {
        invalidBundle,
        missingEntry,
        unreadableEntry,
        entryTooLarge,
        checksumInventoryInvalid,
        checksumMismatch,
        duplicateAssetID,
        duplicateAssetRelativePath,
        invalidAssetRelativePath,
        inconsistentAssetEntry,
        mediaNotFound,
        mediaNotMaterialized,
        unsupportedMediaOperation,
        processFailed,
        processTimedOut,
        archiveChanged,
    };

    static VantleBundleInspectionError invalidBundle(const QString& message);
    static VantleBundleInspectionError missingEntry(const QString& path);
    static VantleBundleInspectionError unreadableEntry(const QString& path);
    static VantleBundleInspectionError entryTooLarge(const QString& path, qint64 maximumBytes);
    static VantleBundleInspectionError checksumInventoryInvalid(const QString& detail);
    static VantleBundleInspectionError checksumMismatch(const QString& path);
    static VantleBundleInspectionError duplicateAssetID(const QString& id);
    static VantleBundleInspectionError duplicateAssetRelativePath(const QString& path);
    static VantleBundleInspectionError invalidAssetRelativePath(const QString& path);
    static VantleBundleInspectionError inconsistentAssetEntry(const QString& path, AssetRecord::Status status);
    static VantleBundleInspectionError mediaNotFound(const QString& assetID);
    static VantleBundleInspectionError mediaNotMaterialized(const QString& assetID);
    static VantleBundleInspectionError unsupportedMediaOperation(const QString& message);
    static VantleBundleInspectionError processFailed(const QString& executable, qint32 status, const QString& message);
    static VantleBundleInspectionError processTimedOut(const QString& executable, double seconds);
    static VantleBundleInspectionError archiveChanged();

    Kind kind() const { return kind_; }

  private:
    VantleBundleInspectionError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
