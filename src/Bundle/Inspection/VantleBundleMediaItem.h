#pragma once

#include "Core/Models/Session/AssetRecord.h"

/// In the order in which they are listed.
enum class VantleBundleMediaKind { audio, screenshot };

/// Whether a screenshot belongs to those without which the bundle can't be understood.
enum class VantleBundleEvidenceRequirement { required, optional, unknown };

struct VantleBundleMediaDuration {
    enum class Kind { notApplicable, measured, unavailable };

    Kind kind = Kind::notApplicable;
    qint64 milliseconds = 0;  ///< when it was measured
    QString reason;           ///< why it is unavailable

    bool operator==(const VantleBundleMediaDuration&) const = default;
};

/// A screenshot or a sound recording of a work bundle, whether the bundle has its file or not.
struct VantleBundleMediaItem {
    QString id;
    VantleBundleMediaKind kind{};
    QString assetKind;  ///< these are as in its AssetRecord
    QString relativePath;
    QString mimeType;
    qint64 byteSize = 0;
    std::optional<qint64> capturedAtMs;
    AssetRecord::Status status{};
    std::optional<QString> representativeAssetID;

    VantleBundleEvidenceRequirement requirement = VantleBundleEvidenceRequirement::unknown;
    VantleBundleMediaDuration duration;
    std::optional<QString> provenance;  ///< who added it, when it was not recorded

    /// Nothing for an asset that is neither.
    static std::optional<VantleBundleMediaKind> kindOf(const AssetRecord& asset);

    bool operator==(const VantleBundleMediaItem&) const = default;
};

template <>
struct RawValues<VantleBundleMediaKind> {
    static constexpr std::array texts{"audio", "screenshot"};
};

template <>
struct RawValues<VantleBundleEvidenceRequirement> {
    static constexpr std::array texts{"required", "optional", "unknown"};
};
