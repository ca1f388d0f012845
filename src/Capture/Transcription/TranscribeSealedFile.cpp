#include "Capture/Transcription/TranscribeSealedFile.h"

#include "Capture/Transcription/SealedAudioFileReader.h"
#include "Core/Async/Background.h"

Async<FileTranscriptionOutcome> transcribeSealedFile(std::shared_ptr<FileTranscriptionCoordinator> coordinator,
                                                     FileTranscriptionCoordinator::Task task,
                                                     FileTranscriptionInference inference,
                                                     TranscriptionEngine::ProgressHandler progress) {
    co_return co_await inBackground([=](std::stop_token stop) {
        const SealedAudioFileReader reader(task.request.audioPath);
        return coordinator->run(task, reader, inference, progress, std::move(stop));
    });
}
