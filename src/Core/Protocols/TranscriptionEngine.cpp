#include "Core/Protocols/TranscriptionEngine.h"

Async<FileTranscriptionOutcome> TranscriptionEngine::transcribeFile(FileTranscriptionRequest, ProgressHandler,
                                                                          std::stop_token) {
    throw FileTranscriptionError(FileTranscriptionError::Kind::unsupportedEngine);
    co_return {};
}
