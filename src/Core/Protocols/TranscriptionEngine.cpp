#include "Core/Protocols/TranscriptionEngine.h"

QCoro::Task<FileTranscriptionOutcome> TranscriptionEngine::transcribeFile(FileTranscriptionRequest, ProgressHandler,
                                                                          std::stop_token) {
    throw FileTranscriptionError(FileTranscriptionError::Kind::unsupportedEngine);
    co_return {};
}
