#include "Core/Models/Transcription/FileTranscription.h"

#include "Core/Json/JsonRecord.h"

namespace {

QString textOf(FileTranscriptionError::Kind kind) {
    using enum FileTranscriptionError::Kind;
    switch (kind) {
        case unsupportedEngine:
            return QStringLiteral("This speech engine does not support sealed-file transcription.");
        case invalidInput:
            return QStringLiteral(
                "The sealed original recording is missing, empty, or not a regular audio file. The original materials "
                "are retained.");
        case audioConversion:
            return QStringLiteral(
                "A recording segment could not be decoded for offline transcription. The original recording is "
                "retained.");
        case invalidCheckpoint:
            return QStringLiteral("The saved transcription checkpoint is invalid; it was not overwritten.");
        case checkpointMismatch:
            return QStringLiteral(
                "The recording, speech model, or transcription settings changed. The saved transcript was not reused "
                "or overwritten.");
        case alreadyRunning:
            return QStringLiteral("This recording is already being transcribed.");
        case invalidTokenEncoding:
            return QStringLiteral(
                "A speech segment contained invalid text encoding. The original recording is retained for retry.");
    }
    return {};
}

}  // namespace

void FileTranscriptionGap::describe(JsonMembers& json) {
    json.member("startMs", startMs);
    json.member("endMs", endMs);
    json.member("message", message);
}

FileTranscriptionError::FileTranscriptionError(Kind kind) : Error(textOf(kind)), kind_(kind) {}
