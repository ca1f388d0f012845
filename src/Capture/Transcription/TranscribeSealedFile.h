#pragma once

#include "Capture/Transcription/FileTranscriptionCoordinator.h"

/// Transcribes a finished recording in the background, with the coordinator of an engine. Throws what the coordinator
/// throws, and AudioFileError for a file without sound.
Async<FileTranscriptionOutcome> transcribeSealedFile(std::shared_ptr<FileTranscriptionCoordinator> coordinator,
                                                     FileTranscriptionCoordinator::Task task,
                                                     FileTranscriptionInference inference,
                                                     TranscriptionEngine::ProgressHandler progress);
