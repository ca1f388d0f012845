#include "Bundle/Build/VantleBundleBuilder.h"

#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Build/BundleAssetPaths.h"
#include "Bundle/Build/BundleAssetStaging.h"
#include "Bundle/Build/BundleBuildDeadline.h"
#include "Bundle/Build/BundleDocuments.h"
#include "Bundle/Build/BundleInterpretation.h"
#include "Bundle/Build/BundleReferenceChecks.h"
#include "Bundle/BundlePrivacyFilter.h"
#include "Bundle/BySequence.h"
#include "Bundle/ByTime.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlanner.h"
#include "Bundle/VisualEvidence/VisualEvidenceAssets.h"
#include "Core/Files/FileError.h"
#include "Core/Files/Folders.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// The recording as it goes into the bundle, with all lists in order.
VantleBundleBuildRequest accepted(const VantleBundleBuildRequest& recording) {
    VantleBundleBuildRequest request = BundlePrivacyFilter::privacyFilteredRequest(recording);
    BundleReferenceChecks::validateUniqueRecordIDs(request);
    request = BundleAssetPaths::requestWithNamedRecordings(std::move(request));
    std::ranges::sort(request.events, BySequence());
    std::ranges::sort(request.transcript, ByTime());
    std::ranges::sort(request.contexts, ByTime());
    std::ranges::sort(request.assets, Text::Less(), &BundleAssetSource::relativePath);
    return request;
}

AgentVisualEvidencePlan visualEvidencePlan(const VantleBundleBuildRequest& request, bool keepsAll,
                                           const StopCheck& check) {
    std::set<QString, Text::Less> riskyAssetIDs;
    for (const BundleAssetSource& asset : request.assets) {
        if (!asset.riskFindingRefs.empty()) riskyAssetIDs.insert(asset.id);
    }
    for (const RiskFinding& finding : request.riskFindings) {
        if (finding.assetID) riskyAssetIDs.insert(*finding.assetID);
    }
    const auto pictures = makeVisualEvidenceAssets(request.assets, request.events, request.contexts, check);
    // NOLINTNEXTLINE(bugprone-unchecked-optional-access): only older bundles lack it
    qint64 targetBytes = *BundleManifest::SizePolicy().agentVisualTargetBytes;
    if (keepsAll) {
        qint64 allBytes = 0;
        for (const AgentVisualEvidenceAsset& picture : pictures) allBytes += picture.byteSize;
        targetBytes = std::max(targetBytes, allBytes);
    }
    return AgentVisualEvidencePlanner::plan(request.events, request.transcript, pictures, request.contexts,
                                            riskyAssetIDs, targetBytes);
}

std::vector<QString> entryNames(const BundleContents& bundle) {
    std::vector<QString> names = BundleDocuments::rootFileOrder();
    for (const AssetRecord& asset : bundle.assets) {
        if (asset.status == AssetRecord::Status::present) names.push_back(asset.relativePath);
    }
    return names;
}

/// Packs the files of the folder, checks the ZIP and returns its size. After a failure there is no ZIP.
qint64 pack(const BundleContents& bundle, const QString& folder, const QString& zipPath,
            const VantleBundleBuilder::Limits& limits, const BundleBuildDeadline& deadline) {
    const std::vector<QString> names = entryNames(bundle);
    for (const QString& name : names) Files::setModificationDate(folder + u'/' + name, bundle.createdAt());
    try {
        VantleArchiveIO::createArchive(folder, names, zipPath, deadline.forArchive(limits.archiveTimeoutSeconds),
                                       Storage::temporary);
    } catch (const FileError& error) {
        if (error.kind() == FileError::Kind::exists) throw VantleBundleError::outputAlreadyExists(zipPath);
        throw VantleBundleError::zipFailed(error.code(), error.message());
    }
    auto removeArchive = qScopeGuard([&zipPath] { ignoringErrors([&] { Files::remove(zipPath); }); });
    limits.archivePreflight.validate(zipPath, names, deadline);
    const qint64 byteSize = InputFile(zipPath).size();
    deadline();
    removeArchive.dismiss();
    return byteSize;
}

}  // namespace

VantleBundleBuilder::VantleBundleBuilder(const Clock& clock, QString temporaryFolder, const Limits& limits)
    : clock_(clock), temporaryFolder_(std::move(temporaryFolder)), limits_(limits) {}

VantleBundleResult VantleBundleBuilder::build(const VantleBundleBuildRequest& recording,
                                              const std::optional<QString>& outputFolder, std::stop_token stop,
                                              const Overlay& overlay) const {
    const BundleBuildDeadline deadline(clock_, limits_.buildTimeoutSeconds, std::move(stop));
    deadline();

    BundleContents bundle{.bundleID = QUuid::createUuid(), .request = accepted(recording)};
    const VantleBundleBuildRequest& request = bundle.request;
    bundle.visualEvidence = visualEvidencePlan(request, static_cast<bool>(overlay), deadline);
    BundleAssetStaging::validateProducerResourceBudget(request.assets, bundle.visualEvidence,
                                                       BundleDocuments::rootFileOrder().size(),
                                                       limits_.archivePreflight, deadline);

    const QString output = outputFolder.value_or(temporaryFolder_ + u"/Brivanta-Output"_s);
    const ScratchFolder staging(temporaryFolder_ + u"/Brivanta-Staging-"_s + uuidText(bundle.bundleID));
    Files::ensureFolder(output);
    interpret(bundle, BundleAssetStaging::stageAssets(request.assets, bundle.visualEvidence, staging.path(), deadline));
    BundleDocuments::writeRootFiles(bundle, staging.path(), deadline);
    if (overlay) overlay(bundle, staging.path());
    BundleDocuments::writeChecksums(bundle, staging.path(), deadline);

    const QString zipPath = output + u'/' + VantleTaskRecord::archiveName(bundle.bundleID);
    const qint64 byteSize = pack(bundle, staging.path(), zipPath, limits_, deadline);
    return {.bundleID = bundle.bundleID,
            .zipPath = zipPath,
            .byteSize = byteSize,
            .sizeStatus = BundleManifest::SizePolicy().sizeStatus(byteSize),
            .completeness = bundle.captureCompleteness.status,
            .riskCount = static_cast<qint64>(bundle.riskFindings.size()),
            .sessionDurationMs = request.session.durationMilliseconds().value_or(0)};
}
