#pragma once

#include "Core/Error.h"

/// No revision of a work bundle could be made. The source bundle is as it was.
class VantleBundleRevisionError final : public Error {
  public:
    enum class Kind {
        invalidSupplement,
        supplementTooLarge,
        unsafeSourceAsset,
        derivedBundleInvalid,
        supplementWasNotRetained,
        stagingDirectoryMustBeTemporary,
        sourceArchiveChanged,
        semanticEvidenceChanged,
        legacyTaskNeedsReview,
    };

    static VantleBundleRevisionError invalidSupplement(const QString& path, const QString& reason);
    static VantleBundleRevisionError supplementTooLarge(const QString& path, qint64 maximumBytes);
    static VantleBundleRevisionError unsafeSourceAsset(const QString& detail);
    static VantleBundleRevisionError derivedBundleInvalid(const QString& detail);
    static VantleBundleRevisionError supplementWasNotRetained(const QString& id);
    static VantleBundleRevisionError stagingDirectoryMustBeTemporary(const QString& path);
    static VantleBundleRevisionError sourceArchiveChanged();
    /// `pictures` tells when the removed ones were taken; empty when something else has changed.
    static VantleBundleRevisionError semanticEvidenceChanged(const std::vector<qint64>& pictures = {});
    static VantleBundleRevisionError legacyTaskNeedsReview();

    Kind kind() const { return kind_; }

  private:
    VantleBundleRevisionError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
