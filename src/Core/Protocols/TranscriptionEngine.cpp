#include "Core/Protocols/TranscriptionEngine.h"

Async<FileTranscriptionOutcome> TranscriptionEngine::transcribeFile(FileTranscriptionRequest, ProgressHandler) {
    throw FileTranscriptionError(FileTranscriptionError::Kind::unsupportedEngine);
    co_return {};
}
