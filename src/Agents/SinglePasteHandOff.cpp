#include "Agents/SinglePasteHandOff.h"

#include "Agents/AgentDispatchClipboardError.h"
#include "Bundle/Archive/MessageAboutBundle.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/Library/TaskLibraryError.h"
#include "Core/Async/Background.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Library/VantleDeliveryContextResolver.h"
#include "Core/Text/AppText.h"

using namespace Qt::StringLiterals;

namespace {

using Qualification = VantleSinglePasteQualification;

Qualification invalid(const QString& message) { return {.kind = Qualification::Kind::invalid, .detail = message}; }

Qualification qualificationFor(const VantleSinglePasteArchiveAssessment& assessment,
                               VantleValidatedSinglePasteArchive archive) {
    using Kind = VantleSinglePasteArchiveAssessment::Kind;
    if (assessment.allowsManualCopy()) {
        archive.requiresNoNarrationConfirmation = assessment.kind == Kind::contentNotReady;
        return {.kind = Qualification::Kind::eligible, .archive = std::move(archive)};
    }
    if (assessment.kind == Kind::upgradeRequired) {
        return {.kind = Qualification::Kind::upgradeRequired, .detail = assessment.detail};
    }
    if (assessment.kind == Kind::contentNotReady) {
        return {.kind = Qualification::Kind::contentNotReady, .readiness = assessment.readiness};
    }
    return invalid(assessment.message);
}

TaskLibraryError libraryErrorFor(const AgentDispatchClipboardError& error) {
    using Kind = AgentDispatchClipboardError::Kind;
    switch (error.kind()) {
        case Kind::sourceChanged:
        case Kind::snapshotHashMismatch:
            return TaskLibraryError::archiveChangedAfterValidation();
        case Kind::clipboardChanged:
            return TaskLibraryError::vantleClipboardAuthorizationExpired();
        case Kind::sourceMissing:
        case Kind::pasteboardRejected:
            break;
    }
    return TaskLibraryError::pasteboardRejected();
}

}  // namespace

SinglePasteHandOff::SinglePasteHandOff(const TaskLibraryStore& library, QString temporaryFolder)
    : library_(library), temporaryFolder_(std::move(temporaryFolder)) {}

Async<Qualification> SinglePasteHandOff::singlePasteQualification(QUuid id) {
    AsyncResult<Qualification> result = co_await qualify(id).result();
    if (!result.error()) co_return result.take();
    const VantleTaskRecord* const task = library_.find(id);
    co_return invalid(messageAboutBundle(task ? task->title : QString(), result.error()));
}

Async<Qualification> SinglePasteHandOff::qualify(QUuid id) {
    const std::optional<QString> zipPath = library_.zipPath(id);
    if (!zipPath) throw TaskLibraryError::taskNotFound(id);
    const auto hash = [path = *zipPath](const std::stop_token& stop) { return VantleFileHash::hexDigest(path, stop); };
    const QString archiveSHA256 = co_await inBackground(hash);

    if (!assessments_.contains(archiveSHA256)) {
        const auto look = [path = *zipPath, archiveSHA256, folder = temporaryFolder_](const std::stop_token& stop) {
            return inspect(path, archiveSHA256, folder, stop);
        };
        assessments_.insert_or_assign(archiveSHA256, co_await inBackground(look));
    }
    const auto& [bundleID, assessment, deliveryContext] = assessments_.at(archiveSHA256);
    if (bundleID != id) {
        co_return invalid(
            AppText::bilingual(u"它的 ZIP 里是另一个任务的工作包。请改用那个任务，或者把原来的文件放回原处。",
                               u"Its ZIP holds the work bundle of another task. Use that task instead, or put the "
                               u"right file back in its place."));
    }
    co_return qualificationFor(
        library_.hasWritten(id, archiveSHA256) ? assessment : assessment.ofForeignBundle(),
        {.archiveSHA256 = archiveSHA256, .bundleID = bundleID, .deliveryContext = deliveryContext});
}

SinglePasteHandOff::CachedSinglePasteAssessment SinglePasteHandOff::inspect(const QString& zipPath,
                                                                            const QString& archiveSHA256,
                                                                            const QString& temporaryFolder,
                                                                            const std::stop_token& stop) {
    const VantleBundleInspection bundle = VantleBundleInspector(temporaryFolder).inspect(zipPath, stop);
    if (bundle.archiveSHA256() != archiveSHA256) throw TaskLibraryError::archiveChangedAfterValidation();
    const std::vector<ContextSnapshot>& contexts =
        bundle.contextDocument ? bundle.contextDocument->observedContexts : bundle.manifest.contexts;
    return {.bundleID = bundle.manifest.bundleID,
            .assessment = VantleSinglePasteArchiveAssessment::assess(bundle),
            .deliveryContext = VantleDeliveryContextResolver::resolve(bundle.timeline, contexts)};
}

Async<AgentClipboardFileCommit> SinglePasteHandOff::copyToPasteboard(QUuid id,
                                                                     VantleValidatedSinglePasteArchive validatedArchive,
                                                                     Clipboard& clipboard,
                                                                     qint64 expectedChangeCount) const {
    const std::optional<QString> zipPath = library_.zipPath(id);
    if (!zipPath || validatedArchive.bundleID != id) throw TaskLibraryError::taskNotFound(id);
    try {
        co_return co_await AgentDispatchClipboard::commitArchive(*zipPath, validatedArchive.archiveSHA256, clipboard,
                                                                 expectedChangeCount);
    } catch (const AgentDispatchClipboardError& error) {
        throw libraryErrorFor(error);
    }
}
