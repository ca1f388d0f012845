#include "Bundle/Editing/VantleBundleRevisionWriter.h"

#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Bundle/Build/VantleBundleBuilder.h"
#include "Bundle/Editing/InheritedSemanticTask.h"
#include "Bundle/Editing/RevisionOverlay.h"
#include "Bundle/Editing/RevisionRequest.h"
#include "Bundle/Editing/VantleBundleRevisionError.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Readiness/VantleSinglePasteArchiveAssessment.h"
#include "Bundle/TaskRecordingNaming.h"
#include "Core/Async/AsyncResult.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Move.h"
#include "Core/Files/Paths.h"
#include "Core/Files/ScratchFolder.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <future>

using namespace Qt::StringLiterals;

namespace {

using Failure = VantleBundleRevisionError;

void requireUnchanged(const VantleBundleMaterializationSession& source, const StopCheck& check) {
    try {
        source.requireInspectedArchive(check);
    } catch (const VantleBundleInspectionError& error) {
        if (error.kind() != VantleBundleInspectionError::Kind::archiveChanged) throw;
        throw Failure::sourceArchiveChanged();
    }
}

/// Does the work and meanwhile compares the old bundle with its inspection. A difference is the reason to fail that
/// counts.
template <typename Work, typename Result = std::invoke_result_t<Work>>
Result whileComparing(const VantleBundleMaterializationSession& source, const StopCheck& check, Work work) {
    auto comparison = std::async(std::launch::async, [&] { requireUnchanged(source, check); });
    auto result = AsyncResult<Result>::of(std::move(work));
    comparison.get();
    return result.take();
}

/// A revision is not handed out before a reader has found in it what an agent needs and what the user added.
void requireComplete(const VantleBundleInspection& revision, const std::vector<StagedSupplement>& supplements) {
    using Assessment = VantleSinglePasteArchiveAssessment;
    const Assessment assessment = Assessment::assess(revision);
    if (assessment.kind == Assessment::Kind::invalid || assessment.kind == Assessment::Kind::upgradeRequired) {
        throw Failure::derivedBundleInvalid(assessment.detail);
    }
    for (const StagedSupplement& supplement : supplements) {
        const auto isRetained = [&](const VantleBundleMediaItem& item) {
            return item.id == supplement.asset.id && item.status == AssetRecord::Status::present &&
                   item.provenance == u"user-supplement";
        };
        if (std::ranges::none_of(revision.mediaItems, isRetained)) {
            throw Failure::supplementWasNotRetained(supplement.asset.id);
        }
    }
}

}  // namespace

VantleBundleRevisionResult VantleBundleRevisionWriter::write(const VantleBundleDraft& draft,
                                                             const QString& stagingFolder, std::stop_token stop) const {
    if (!Paths::isInsideResolved(stagingFolder, temporaryFolder_)) {
        throw Failure::stagingDirectoryMustBeTemporary(stagingFolder);
    }
    const StopCheck check(stop);
    const VantleBundleInspection& source = draft.source();
    const VantleBundleMaterializationSession session(source);
    const ScratchFolder root(temporaryFolder_ + u"/Brivanta-Revision-"_s + uuidText(QUuid::createUuid()));
    const RevisionRemoval removal(draft);
    const std::vector<StagedSupplement> supplements = stageSupplements(
        draft.supplements(), root.path() + u"/supplements"_s,
        TaskRecordingNaming::supplementaryStartOffset(source.manifest.session, source.timeline), check);
    const VantleBundleBuildRequest request = whileComparing(session, check, [&] {
        return reconstructedRequest(draft, removal, supplements, session, root.path() + u"/source-assets"_s, check);
    });
    VantleBundleBuilder::Revision special{.overlay = [&](const BundleContents& bundle, const QString& folder) {
        applyUserAuthoredOverlay(draft, removal, supplements, inheritedSemanticTask(draft, bundle.task),
                                 session.archive(), bundle, folder);
    }};
    for (const AssetRecord& asset : source.assetRecords) special.movableFiles[asset.id] = asset.sha256.toLower();
    const VantleBundleResult built =
        VantleBundleBuilder(clock_, root.path()).build(request, root.path(), stop, special);
    const VantleBundleInspection revision = VantleBundleInspector(root.path()).inspect(built.zipPath, check);
    requireComplete(revision, supplements);
    if (!session.archive().file().isUnchanged()) requireUnchanged(session, check);

    Files::ensureFolder(stagingFolder);
    const QString zipPath = stagingFolder + u'/' + VantleTaskRecord::archiveName(built.bundleID);
    Files::move(built.zipPath, zipPath, Storage::temporary);

    std::vector<QString> supplementIDs;
    std::ranges::transform(supplements, std::back_inserter(supplementIDs),
                           [](const StagedSupplement& supplement) { return supplement.asset.id; });
    std::ranges::sort(supplementIDs);
    const auto list = [](const RevisionRemoval::AssetIDs& ids) { return std::vector<QString>(ids.begin(), ids.end()); };
    return {.bundleID = built.bundleID,
            .zipPath = zipPath,
            .byteSize = built.byteSize,
            .title = revision.manifest.title,
            .riskCount = built.riskCount,
            .sessionDurationMs = built.sessionDurationMs,
            .sourceBundleID = source.manifest.bundleID,
            .sourceArchiveSHA256 = source.archiveSHA256(),
            .removedAssetIDs = list(removal.removedAssetIDs),
            .requiredRemovedAssetIDs = list(removal.requiredRemovedAssetIDs),
            .supplementAssetIDs = supplementIDs,
            .completeness = built.completeness};
}
