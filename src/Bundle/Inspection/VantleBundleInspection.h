#pragma once

#include "Bundle/Inspection/VantleBundleCapabilities.h"
#include "Bundle/Inspection/VantleBundleIntegrity.h"
#include "Bundle/Inspection/VantleBundleMediaItem.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlan.h"
#include "Core/Models/Bundle/BundleManifest.h"
#include "Core/Models/Bundle/BundleTaskDocument.h"
#include "Core/Models/Bundle/BundleTimelineEntry.h"
#include "Core/Models/Session/TranscriptSegment.h"

/// Everything that one work bundle tells, read by VantleBundleInspector.
///
/// It describes the archive with the hash `archiveSHA256` and never changes. Whoever goes back to the archive later
/// compares that hash first.
struct VantleBundleInspection {
    QString archivePath;
    QString archiveSHA256;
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

    std::vector<VantleBundleMediaItem> mediaItems;
    VantleBundleIntegrityStatus integrityStatus = VantleBundleIntegrityStatus::notDeclared;
    VantleBundleCapabilities capabilities;

    std::vector<VantleBundleMediaItem> screenshots() const;
    std::vector<VantleBundleMediaItem> audioItems() const;
    /// Only those whose file is in the bundle.
    qint64 presentScreenshotCount() const;
    qint64 presentAudioCount() const;

    bool operator==(const VantleBundleInspection&) const = default;
};
