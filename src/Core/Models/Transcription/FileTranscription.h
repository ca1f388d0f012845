#pragma once

#include "Core/Error.h"
#include "Core/Models/Session/TranscriptSegment.h"

#include <vector>

/// One finished recording to transcribe.
struct FileTranscriptionRequest {
    QUuid sessionID;
    QString audioPath;       ///< the sealed narration, absolute
    QString checkpointPath;  ///< where the work done so far is kept, absolute
    QString localeIdentifier;
    qint64 audioStartOffsetMs = 0;  ///< where the file begins on the time line of the recording

    bool operator==(const FileTranscriptionRequest&) const = default;
};

struct FileTranscriptionProgress {
    qint64 completedChunks = 0;
    qint64 totalChunks = 0;
    std::optional<qint64> currentChunk;  ///< from 1; absent when all is done
    qint64 failedChunks = 0;

    bool operator==(const FileTranscriptionProgress&) const = default;
};

/// A stretch of the recording left without a transcript, and the reason for the user.
struct FileTranscriptionGap {
    qint64 startMs = 0;
    qint64 endMs = 0;
    QString message;

    bool operator==(const FileTranscriptionGap&) const = default;
    void describe(JsonMembers& json);
};

struct FileTranscriptionOutcome {
    std::vector<TranscriptSegment> segments;
    std::vector<FileTranscriptionGap> gaps;

    bool operator==(const FileTranscriptionOutcome&) const = default;
};

class FileTranscriptionError final : public Error {
  public:
    enum class Kind {
        unsupportedEngine,
        invalidInput,
        audioConversion,
        invalidCheckpoint,
        checkpointMismatch,
        alreadyRunning,
    };

    explicit FileTranscriptionError(Kind kind);

    Kind kind() const { return kind_; }

  private:
    Kind kind_;
};
