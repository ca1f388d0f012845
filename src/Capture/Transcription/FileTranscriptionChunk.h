#pragma once

#include "Capture/Transcription/FileTranscriptionConfiguration.h"
#include "Capture/Transcription/FileTranscriptionToken.h"

/// One window of a recording, in milliseconds from its start. The cores lie side by side and cover all that is
/// transcribed; each window reaches into its neighbours, so that no word at a seam is cut in two.
struct FileTranscriptionChunk {
    qint64 index = 0;
    qint64 coreStartMs = 0;
    qint64 coreEndMs = 0;
    qint64 windowStartMs = 0;
    qint64 windowEndMs = 0;

    qint64 windowDurationMs() const { return windowEndMs - windowStartMs; }

    /// The windows of a recording; none when there is nothing to transcribe.
    static std::vector<FileTranscriptionChunk> plan(qint64 durationMs,
                                                    const FileTranscriptionConfiguration& configuration);

    bool operator==(const FileTranscriptionChunk&) const = default;
    void describe(JsonMembers& json);
};

/// What was heard in one window, in the engine's order.
struct FileTranscriptionChunkResult {
    FileTranscriptionChunk chunk;
    std::vector<FileTranscriptionToken> tokens;

    bool operator==(const FileTranscriptionChunkResult&) const = default;
    void describe(JsonMembers& json);
};
