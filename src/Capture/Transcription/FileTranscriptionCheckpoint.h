#pragma once

#include "Capture/Transcription/FileTranscriptionChunk.h"
#include "Core/Models/Transcription/FileTranscription.h"
#include "Core/StopCheck.h"
#include "Core/Text/RawValue.h"

class JsonMembers;

/// Tells one recording from every other by its content.
struct FileTranscriptionInputIdentity {
    qint64 byteCount = 0;
    QString sha256;

    /// Reads the whole file. Throws FileTranscriptionError `invalidInput` for everything but a regular file with
    /// content that stays as it is meanwhile, and what `check` throws.
    static FileTranscriptionInputIdentity read(const QString& path, const StopCheck& check = {});

    bool operator==(const FileTranscriptionInputIdentity&) const = default;
    void describe(JsonMembers& json);
};

enum class FileTranscriptionCheckpointStatus { pending, running, cancelled, partial, completed };

template <>
struct RawValues<FileTranscriptionCheckpointStatus> {
    static constexpr std::array texts{"pending", "running", "cancelled", "partial", "completed"};
};

/// What a file transcription has done so far, kept beside the recording. It is only ever continued for the same
/// recording, model and settings.
struct FileTranscriptionCheckpoint {
    qint64 schemaVersion = 1;
    QUuid sessionID;
    FileTranscriptionInputIdentity input;
    QString modelSHA256;
    QString localeIdentifier;
    qint64 audioStartOffsetMs = 0;
    FileTranscriptionConfiguration configuration;
    qint64 durationMs = 0;
    FileTranscriptionCheckpointStatus status{};
    std::vector<FileTranscriptionChunkResult> completed;  ///< in the order in which they were finished
    std::vector<FileTranscriptionGap> gaps;               ///< of the latest run, on the time line of the session

    /// Each model has a file of its own.
    static QString filename(const QString& modelSHA256);

    /// A new one. Reads the whole recording to identify it; throws FileTranscriptionError `invalidInput` and what
    /// `check` throws.
    static FileTranscriptionCheckpoint begin(const FileTranscriptionRequest& request, const QString& modelSHA256,
                                             const FileTranscriptionConfiguration& configuration, qint64 durationMs,
                                             const StopCheck& check = {});

    /// Nothing when there is no file. Throws FileTranscriptionError `invalidCheckpoint`, FileError and JsonError.
    static std::optional<FileTranscriptionCheckpoint> load(const QString& path);
    /// Replaces the file in one step; its owner alone may read it. Throws the same errors.
    void save(const QString& path) const;

    /// Throws FileTranscriptionError `checkpointMismatch` unless this continues what `begun`, a new one, begins.
    void validate(const FileTranscriptionCheckpoint& begun) const;
    /// True when another version of the application has cut and stitched the same recording in another way, so that
    /// its work can't be continued.
    bool isOutdated(const FileTranscriptionCheckpoint& begun) const;

    bool isCompleted(const FileTranscriptionChunk& chunk) const;
    /// Takes what an engine has heard, put right where validate() would refuse it later.
    void complete(const FileTranscriptionChunk& chunk, std::vector<FileTranscriptionToken> tokens);

    /// The transcript so far, with a gap for each window that is not finished.
    FileTranscriptionOutcome outcomeIncludingIncomplete(const FileTranscriptionRequest& request,
                                                        const QString& engineIdentifier) const;

    bool operator==(const FileTranscriptionCheckpoint&) const = default;
    void describe(JsonMembers& json);
};
