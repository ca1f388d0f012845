#include "App/Organizing/SemanticOrganizer.h"

#include "Bundle/Editing/SemanticBundleBaselineWriter.h"
#include "Bundle/Inspection/VantleBundleInspector.h"
#include "Bundle/TaskAssembly/Compiler/RecordingTaskOrganizer.h"
#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Models/Library/VantleTaskRecord.h"
#include "Core/Uuid.h"
#include "Intelligence/Drafts/SemanticTaskDraftServiceError.h"
#include "Intelligence/Requests/AIDataSharingUploadLease.h"
#include "Security/APIKeyVault.h"

namespace {

/// The user wants no draft, or there can be none, which the page of the task says. Nothing has failed.
bool isNoFailure(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const AIDataSharingConsentError& refusal) {
        return refusal.kind() == AIDataSharingConsentError::Kind::declined;
    } catch (const RecordingTaskOrganizer::Failure& failure) {
        return failure.lacksWords();
    } catch (const SemanticTaskDraftServiceError& failure) {
        return failure.kind() == SemanticTaskDraftServiceError::Kind::sourceUnavailable;
    } catch (const APIKeyVaultError& failure) {
        return failure.kind() == APIKeyVaultError::Kind::refused;  // as the question to the user offers it
    } catch (...) {
        return false;
    }
}

}  // namespace

bool SemanticOrganizer::hasModel() const {
    try {
        return drafts_.hasModel();
    } catch (const Error&) {
        return true;
    }
}

Async<OrganizedBundle> SemanticOrganizer::organize(QString zipPath, QUuid requestID) {
    return work_.run(draftAndWrite(std::move(zipPath), requestID));
}

Async<OrganizedBundle> SemanticOrganizer::draftAndWrite(QString zipPath, QUuid requestID) {
    using Writer = SemanticBundleBaselineWriter;
    const auto inspect = [zipPath, folder = temporaryFolder_](std::stop_token stop) {
        const auto source =
            std::make_shared<const VantleBundleInspection>(VantleBundleInspector(folder).inspect(zipPath, stop));
        return std::pair(source, Writer::taskForCompilation(*source, true, stop));
    };
    const auto [source, task] = co_await inBackground(inspect);

    const SemanticRequestJournal journal(jobFolder_, requestID);
    auto drafting = co_await drafts_.generateDraft(task, requestID, journal).result();
    if (const auto error = drafting.error()) journal.recordFailureCategory(SemanticFailureCategory::classify(error));
    const SemanticTaskCompiler::Compilation draft = drafting.take();

    const auto folder = std::make_shared<const ScratchFolder>(
        temporaryFolder_ + QStringLiteral("/Brivanta-Organized-") + uuidText(QUuid::createUuid()));
    const auto write = [temporary = temporaryFolder_, source, draft, folder](std::stop_token stop) {
        const QString organized = folder->path() + u'/' + VantleTaskRecord::archiveName(source->manifest.bundleID);
        return Writer(temporary).write(draft, *source, organized, stop);
    };
    co_return {.bundle = co_await inBackground(write), .folder = folder};
}

Async<OrganizedBundle> SemanticOrganizer::tryToOrganize(VantleBundleResult bundle, QUuid requestID) {
    auto result = co_await organize(bundle.zipPath, requestID).result();
    const std::exception_ptr error = result.error();
    if (!error || isCancellation(error) || isKeyringClosed(error)) co_return result.take();
    if (isNoFailure(error)) co_return {.bundle = std::move(bundle)};
    co_return {.bundle = std::move(bundle),
               .errorCategory = SemanticFailureCategory::classify(error),
               .errorMessage = messageOf(error)};
}
