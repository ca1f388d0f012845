#pragma once

#include "Capture/Transcription/FileTranscriptionCheckpoint.h"
#include "Capture/Transcription/FileTranscriptionEngines.h"
#include "Capture/Transcription/SpeechModel.h"
#include "Core/Models/Capture/CaptureSessionResult.h"
#include "Core/Models/Transcription/SpokenText.h"

/// Turns the narration of finished recordings into their transcript. It stores nothing but the engines' checkpoints in
/// the session folders: the caller keeps the recording that it gets back. On the interface thread.
class SessionTranscription {
  public:
    /// Only recordings in `captureRootDirectory` are transcribed.
    SessionTranscription(QString captureRootDirectory, FileTranscriptionEngines& engines, SpeechModel model = {});

    /// Whether the recording still waits for its transcript or for parts of it.
    static bool hasDeferredTranscription(const CaptureSessionResult& session);
    /// Whether its sound file was gone before there was a whole transcript.
    static bool hasLostNarration(const CaptureSessionResult& session);

    /// The recording with its transcript. `progress` may be called on any thread.
    ///
    /// Throws RuntimeAssetError `unavailable` when it must be tried again once a better engine is ready. Where none can
    /// be had, what the system's recogniser has understood is kept, however little it is, and without any engine for
    /// the language the recording stays without a transcript; its failure reasons then say so.
    Async<CaptureSessionResult> transcribeSealedBackgroundSession(CaptureSessionResult session,
                                                                  TranscriptionEngine::ProgressHandler progress);

    /// What is said in a sound file that belongs to no recording; nothing without an engine for the language, without
    /// any words, and when a part of it could not be transcribed. An engine's checkpoint stays beside the file.
    Async<std::optional<SpokenText>> transcribeNote(QString audioPath, QString localeIdentifier);

    /// How far the transcription got; nothing when none was begun.
    std::optional<FileTranscriptionCheckpointStatus> transcriptionCheckpointStatus(
        const CaptureSessionResult& session) const;

    /// The recording with what the engines had understood when they were interrupted, of each part the better one's
    /// transcript; or as it is when there is nothing.
    Async<CaptureSessionResult> recoverTranscriptionProgress(CaptureSessionResult session);

    /// Throws FileTranscriptionError `invalidInput` unless the narration lies where recordings keep it.
    FileTranscriptionRequest fileTranscriptionRequest(const CaptureSessionResult& session) const;

  private:
    /// Throws when there will be one, so that the recording waits for it.
    void preferBetterEngine();

    const QString captureRootDirectory_;
    FileTranscriptionEngines& engines_;
    const SpeechModel model_;
};
