#pragma once

#include "Bundle/Inspection/ArchiveDigest.h"
#include "Bundle/Inspection/VantleBundleCapabilities.h"
#include "Bundle/Inspection/VantleBundleIntegrity.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Bundle/BundleTimelineEntry.h"
#include "Core/Models/Session/AssetRecord.h"
#include "Core/Models/Session/TranscriptSegment.h"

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

/// Everything that one work bundle tells, read by VantleBundleInspector.
///
/// It describes the archive with the hash `archiveSHA256` and never changes. Whoever goes back to the archive later
/// looks first whether it is still the same: VantleBundleMaterializationSession::requireInspectedArchive.
struct VantleBundleInspection {
    QString archivePath;
    FileIdentity archiveIdentity;
    std::shared_ptr<const ArchiveDigest> archiveDigest;
    qint64 archiveByteSize = 0;
    std::vector<QString> archiveEntries;  ///< in the order of the archive

    std::optional<int> formatMajorVersion;  ///< absent when the manifest names no number
    BundleManifest manifest;
    std::optional<QString> taskMarkdown;
    std::optional<QString> workflowMarkdown;
    std::optional<BundleTaskDocument> taskDocument;  ///< absent also when it can't be read
    std::optional<BundleContextDocument> contextDocument;
    std::vector<BundleTimelineEntry> timeline;
    std::vector<TranscriptSegment> transcript;
    std::vector<AssetRecord> assetRecords;
    std::optional<AgentVisualEvidencePlan> visualEvidencePlan;
    bool isTaskTold = false;  ///< whether agents read the task that its page shows, see ShownTask

    std::vector<VantleBundleMediaItem> mediaItems;
    VantleBundleIntegrityStatus integrityStatus = VantleBundleIntegrityStatus::notDeclared;
    VantleBundleCapabilities capabilities;

    /// May have to wait until all of the archive is read. Throws what ArchiveDigest does.
    QString archiveSHA256() const { return archiveDigest->value(); }

    std::vector<VantleBundleMediaItem> screenshots() const;
    std::vector<VantleBundleMediaItem> audioItems() const;
    /// Only those whose file is in the bundle.
    qint64 presentScreenshotCount() const;
    qint64 presentAudioCount() const;

    /// What is said in a recording that the user has added; nothing when nobody knows.
    std::optional<SpokenText> wordsIn(const QString& assetID) const;
};
