#include "Core/Models/Jobs/BackgroundWorkJob.h"

#include "Core/Json/JsonRecord.h"
#include "Core/Text/AppText.h"

BackgroundWorkJob BackgroundWorkJob::toOrganize(const QUuid& taskID, const QString& title, Date now) {
    return {.id = QUuid::createUuid(),
            .title = title,
            .titleOrigin = VantleTaskTitleOrigin::userProvided,
            .createdAt = now,
            .phase = Phase::queued,
            .sourceTaskID = taskID};
}

bool BackgroundWorkJob::canExplicitlyRestartTimedOutRevision() const {
    return phase == Phase::failed && sourceTaskID && !resultID &&
           (errorCategory == u"provider-timeout" || errorCategory == u"provider-incomplete-response");
}

void BackgroundWorkJob::describe(JsonMembers& json) {
    json.member("id", id);
    json.member("title", title);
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
    return job.phase == BackgroundWorkJob::Phase::waitingForResources && job.errorMessage;
}

QString title(BackgroundWorkJob::Phase phase) {
    using enum BackgroundWorkJob::Phase;
    switch (phase) {
        case queued:
            return AppText::bilingual(u"排队中", u"Queued");
        case waitingForResources:
            return AppText::bilingual(u"等待语音资源", u"Waiting for speech resources");
        case transcribing:
            return AppText::bilingual(u"正在转写", u"Transcribing");
        case organizing:
            return AppText::bilingual(u"AI 整理中", u"Organizing with AI");
        case saving:
            return AppText::bilingual(u"正在保存", u"Saving");
        case completed:
            return AppText::bilingual(u"整理完成", u"Completed");
        case failed:
            return AppText::bilingual(u"整理失败", u"Failed");
        case paused:
            return AppText::bilingual(u"已暂停", u"Paused");
    }
    return {};
}
