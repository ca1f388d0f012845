#pragma once

#include "Core/Error.h"
#include "Core/Models/Session/CaptureChannel.h"

#include <QString>

/// What the capture service is doing.
struct CaptureSessionState {
    enum class Phase {
        idle,
        preparing,  ///< permissions, session folder, collectors
        recording,
        finalizing,
        failed,  ///< the last start failed or the last recording had failures; a new start is possible
    };
    using enum Phase;

    Phase phase = idle;
    QString failure;  ///< the text for the user; only with `failed`

    bool operator==(const CaptureSessionState&) const = default;
};

/// A collector or a transcription engine reports that something went wrong while it runs.
struct CaptureFailure {
    CaptureChannel channel{};
    QString message;

    bool operator==(const CaptureFailure&) const = default;
};

/// A recording could not be started.
class CaptureSessionError final : public Error {
  public:
    enum class Kind {
        unableToCreateWorkingDirectory,
        collectorFailed,
        sessionAlreadyRunning,
        sessionStartCancelled,
        corePermissionsMissing,
    };

    static CaptureSessionError unableToCreateWorkingDirectory(const QString& reason);
    static CaptureSessionError collectorFailed(CaptureChannel channel, const QString& message);
    static CaptureSessionError sessionAlreadyRunning();
    static CaptureSessionError sessionStartCancelled();
    static CaptureSessionError corePermissionsMissing();

    Kind kind() const { return kind_; }

  private:
    CaptureSessionError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};

/// Another application came to the front while the evidence of a focus marker was being captured.
class FocusCaptureError final : public Error {
  public:
    FocusCaptureError();
};
