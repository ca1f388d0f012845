#include "Core/Models/Jobs/BackgroundWorkJob.h"

#include "Core/Json/JsonRecord.h"

namespace {

/// The category of what such a job waits for
const QString keyring = QStringLiteral("keyring");

}  // namespace

BackgroundWorkJob BackgroundWorkJob::toOrganize(const QUuid& taskID, const QString& title, Date now) {
    return {.id = QUuid::createUuid(),
            .title = title,
            .titleOrigin = VantleTaskTitleOrigin::userProvided,
            .createdAt = now,
            .phase = Phase::queued,
            .sourceTaskID = taskID};
}

void BackgroundWorkJob::waitForKeyring(const QString& reason) {
    phase = Phase::waitingForResources;
    errorCategory = keyring;
    errorMessage = reason;
}

bool BackgroundWorkJob::canExplicitlyRestartTimedOutRevision() const {
    return phase == Phase::failed && sourceTaskID && !resultID &&
           (errorCategory == u"provider-timeout" || errorCategory == u"provider-incomplete-response");
}

void BackgroundWorkJob::describe(JsonMembers& json) {
    json.member("id", id);
    json.title("title", title);
    json.member("titleOrigin", titleOrigin);
    json.member("createdAt", createdAt);
    json.member("phase", phase);
    json.member("recoveryEntryID", recoveryEntryID);
    json.member("keepPartialTranscription", keepPartialTranscription);
    json.member("resultID", resultID);
    json.member("committedResultID", committedResultID);
    json.member("resultVersion", resultVersion);
    json.member("seenResultVersion", seenResultVersion);
    json.member("errorCategory", errorCategory);
    json.member("errorMessage", errorMessage);
    json.member("retryCount", retryCount);
    json.member("inputArtifact", inputArtifact);
    json.member("inputSHA256", inputSHA256);
    json.member("outputSHA256", outputSHA256);
    json.member("sourceTaskID", sourceTaskID);
    json.member("requestOriginJobID", requestOriginJobID);
    json.member("derivedInput", derivedInput);
}

bool isActive(BackgroundWorkJob::Phase phase) {
    using enum BackgroundWorkJob::Phase;
    return phase == queued || phase == transcribing || phase == organizing || phase == saving;
}

bool waitsInVain(const BackgroundWorkJob& job) {
    return job.phase == BackgroundWorkJob::Phase::waitingForResources && job.errorMessage && !waitsForKeyring(job);
}

bool waitsForKeyring(const BackgroundWorkJob& job) {
    return job.phase == BackgroundWorkJob::Phase::waitingForResources && job.errorCategory == keyring;
}
