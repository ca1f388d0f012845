#pragma once

#include "Core/Models/Capture/CaptureSessionResult.h"
#include "Core/Models/Transcription/FileTranscription.h"
#include "Core/Protocols/SessionEventRecorder.h"

/// Records an event for each piece of speech, with the markers that were set while it was spoken or shortly before or
/// after.
void recordTranscriptEvents(const std::vector<TranscriptSegment>& segments, SessionEventRecorder& recorder);

/// The recording with the transcript of its sealed file. Whatever an earlier transcription has left in it is replaced,
/// so that the same outcome always gives the same result.
CaptureSessionResult applyingFileTranscription(const FileTranscriptionOutcome& outcome, CaptureSessionResult session);

/// Adds what is wrong with the transcript to the reasons for which the recording is partial, as one of the
/// TranscriptionFailures.
void addTranscriptionFailure(CaptureSessionResult& session, const QString& failure);
