#pragma once

#include "Core/Models/Capture/LongestRecording.h"

#include <QString>

class JsonMembers;

/// How a recording is cut into windows and how long an engine may take for one. What was transcribed in one way is not
/// continued in another, so all engines use these values.
struct FileTranscriptionConfiguration {
    /// Changes with everything that makes the text of the same sound another one.
    QString pipelineRevision = QStringLiteral("file-speech-v5-digital-silence-repeated-seam");
    qint64 coreDurationMs = 60'000;   ///< what one window is responsible for
    qint64 contextDurationMs = 2000;  ///< and hears beyond that on each side
    /// Sound after this point is not transcribed.
    qint64 maximumDurationMs = std::chrono::milliseconds(longestRecording).count();
    quint64 firstTimeoutNanoseconds = 180'000'000'000;
    quint64 retryTimeoutNanoseconds = 300'000'000'000;

    bool operator==(const FileTranscriptionConfiguration&) const = default;
    void describe(JsonMembers& json);
};
