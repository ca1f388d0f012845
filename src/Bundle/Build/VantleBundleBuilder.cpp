#include "Bundle/Build/VantleBundleBuilder.h"

#include "Bundle/Archive/VantleArchiveIO.h"
#include "Bundle/Build/BundleAssetPaths.h"
#include "Bundle/Build/BundleAssetStaging.h"
#include "Bundle/Build/BundleBuildDeadline.h"
#include "Bundle/Build/BundleDocuments.h"
#include "Bundle/Build/BundleInterpretation.h"
#include "Bundle/Build/BundleReferenceChecks.h"
#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"
#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Bundle/VisualEvidence/AgentVisualEvidencePlanner.h"
#include "Bundle/VisualEvidence/VisualEvidenceAssets.h"
#include "Core/Files/FileError.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Folders.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Models/Bundle/VantleBundleError.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

BundledRecording accepted(const VantleBundleBuildRequest& request) {
    BundleReferenceChecks::validateUniqueRecordIDs(request);
    return BundledRecording(BundleAssetPaths::requestWithNamedRecordings(request));
}

/// What the documents and the other files leave of the archive.
qint64 roomForPictures(const BundledRecording& recording, const BundleArchivePreflight& preflight) {
    qint64 room = static_cast<qint64>(preflight.limits().maximumArchiveBytes / 8 * 7);
    for (const BundleAssetSource& asset : recording->assets) {
        if (AgentVisualEvidenceAsset::isVisual(asset.kind, asset.mimeType)) continue;
        if (const auto file = Files::identity(asset.sourcePath)) room -= file->byteSize;
    }
    return std::max<qint64>(room, 0);
}

AgentVisualEvidencePlan visualEvidencePlan(const BundleContents& bundle, bool keepsAll,
                                           const BundleArchivePreflight& preflight, const StopCheck& check) {
    const BundledRecording& recording = bundle.recording;
    std::set<QString, Text::Less> riskyAssetIDs;
    for (const BundleAssetSource& asset : recording->assets) {
        if (!asset.riskFindingRefs.empty()) riskyAssetIDs.insert(asset.id);
    }
    for (const RiskFinding& finding : recording->riskFindings) {
        if (finding.assetID) riskyAssetIDs.insert(*finding.assetID);
    }
    const auto pictures = makeVisualEvidenceAssets(recording, check);
    const qint64 room = roomForPictures(recording, preflight);
    const qint64 budget = keepsAll ? room : std::min(room, AgentVisualEvidencePlanner::targetBytes);
    return AgentVisualEvidencePlanner::plan(recording, pictures, riskyAssetIDs, budget, {.maximumBytes = budget},
                                            TaskAssembler::namedPictures(bundle.task.workflow));
}

std::vector<QString> entryNames(const BundleContents& bundle) {
    std::vector<QString> names = BundleDocuments::rootFileOrder();
    for (const AssetRecord& asset : bundle.assets) {
        if (asset.status == AssetRecord::Status::present) names.push_back(asset.relativePath);
    }
    return names;
}

/// Packs the files of the folder, which is empty then, checks the ZIP and returns its size. After a failure there is no
/// ZIP.
qint64 pack(const BundleContents& bundle, const std::map<QString, FileIdentity>& hashedFiles, const QString& folder,
            const QString& zipPath, const VantleBundleBuilder::Limits& limits, const BundleBuildDeadline& deadline) {
    const std::vector<QString> names = entryNames(bundle);
    // One by one, so that a large bundle needs no more room than once, neither on the disk nor in memory.
    const auto release = [&](const QString& name) {
        BundleAssetStaging::requireUnwritten(name, folder, hashedFiles);
        Files::remove(folder + u'/' + name);
    };
    try {
        VantleArchiveIO::createArchive(folder, names, zipPath, deadline.forArchive(limits.archiveTimeoutSeconds),
                                       Storage::temporary, bundle.createdAt(), release);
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

/// The length that the bundle tells, whose dates have whole seconds, and that its revisions will have.
qint64 durationInBundle(SessionDescriptor session) {
    session.startedAt = wholeSeconds(session.startedAt);
    if (session.endedAt) session.endedAt = wholeSeconds(*session.endedAt);
    return session.durationMilliseconds().value_or(0);
}

}  // namespace

VantleBundleBuilder::VantleBundleBuilder(const Clock& clock, QString temporaryFolder, const Limits& limits)
    : clock_(clock), temporaryFolder_(std::move(temporaryFolder)), limits_(limits) {}

VantleBundleResult VantleBundleBuilder::build(const VantleBundleBuildRequest& request,
                                              const std::optional<QString>& outputFolder, std::stop_token stop,
                                              const std::optional<Revision>& revision) const {
    const BundleBuildDeadline deadline(clock_, limits_.buildTimeoutSeconds, std::move(stop));
    deadline();

    BundleContents bundle{.bundleID = QUuid::createUuid(), .recording = accepted(request)};
    const BundledRecording& recording = bundle.recording;
    bundle.contract = BundleContextContractBuilder::extract(recording);
    bundle.task.workflow = TaskAssembler::workflowOf(recording, bundle.contract);
    bundle.visualEvidence = visualEvidencePlan(bundle, revision.has_value(), limits_.archivePreflight, deadline);
    BundleAssetStaging::validateProducerResourceBudget(recording->assets, bundle.visualEvidence,
                                                       BundleDocuments::rootFileOrder().size(),
                                                       limits_.archivePreflight, deadline);

    const QString output = outputFolder.value_or(temporaryFolder_ + u"/Brivanta-Output"_s);
    const ScratchFolder staging(temporaryFolder_ + u"/Brivanta-Staging-"_s + uuidText(bundle.bundleID));
    Files::ensureFolder(output);
    StagedAssets staged =
        BundleAssetStaging::stageAssets(recording->assets, bundle.visualEvidence, staging.path(), deadline,
                                        revision ? revision->movableFiles : BundleAssetStaging::Digests());
    const auto hashedFiles = std::move(staged.hashedFiles);
    interpret(bundle, std::move(staged), deadline);
    BundleDocuments::writeRootFiles(bundle, staging.path(), deadline);
    if (revision) revision->overlay(bundle, staging.path());
    BundleDocuments::writeChecksums(bundle, staging.path(), deadline);

    const QString zipPath = output + u'/' + VantleTaskRecord::archiveName(bundle.bundleID);
    const qint64 byteSize = pack(bundle, hashedFiles, staging.path(), zipPath, limits_, deadline);
    return {.bundleID = bundle.bundleID,
            .zipPath = zipPath,
            .byteSize = byteSize,
            .sizeStatus = BundleSizePolicy().sizeStatus(byteSize),
            .completeness = bundle.captureCompleteness.status,
            .riskCount = static_cast<qint64>(bundle.riskFindings.size()),
            .sessionDurationMs = durationInBundle(recording->session)};
}
