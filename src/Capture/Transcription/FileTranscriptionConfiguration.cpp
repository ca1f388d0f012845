#include "Capture/Transcription/FileTranscriptionConfiguration.h"

#include "Core/Json/JsonRecord.h"

void FileTranscriptionConfiguration::describe(JsonMembers& json) {
    json.member("pipelineRevision", pipelineRevision);
    json.member("coreDurationMs", coreDurationMs);
    json.member("contextDurationMs", contextDurationMs);
    json.member("maximumDurationMs", maximumDurationMs);
    json.member("firstTimeoutNanoseconds", firstTimeoutNanoseconds);
    json.member("retryTimeoutNanoseconds", retryTimeoutNanoseconds);
}
