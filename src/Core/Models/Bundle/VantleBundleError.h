#pragma once

#include "Core/Error.h"

/// A work bundle could not be built or stored.
class VantleBundleError final : public Error {
  public:
    enum class Kind {
        invalidRelativePath,
        duplicateRelativePath,
        unsupportedAsset,
        assetOutsideAllowedDirectories,
        zipFailed,
        zipTimedOut,
        buildTimedOut,
        outputAlreadyExists,
        invalidBundle,
    };

    static VantleBundleError invalidRelativePath(const QString& path);
    static VantleBundleError duplicateRelativePath(const QString& path);
    static VantleBundleError unsupportedAsset(const QString& path);
    static VantleBundleError assetOutsideAllowedDirectories(const QString& path);
    static VantleBundleError zipFailed(qint32 status, const QString& message);
    static VantleBundleError zipTimedOut(double seconds);
    static VantleBundleError buildTimedOut(double seconds);
    static VantleBundleError outputAlreadyExists(const QString& path);
    static VantleBundleError invalidBundle(const QString& message);

    Kind kind() const { return kind_; }

  private:
    VantleBundleError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
