#pragma once

#include "Core/Error.h"
#include "Core/Models/Session/CaptureChannel.h"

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
    /// The user reads which of them, and what to do: see PermissionSetup::missing.
    static CaptureSessionError corePermissionsMissing();

    Kind kind() const { return kind_; }

  private:
    CaptureSessionError(Kind kind, const QString& message) : Error(message), kind_(kind) {}

    Kind kind_;
};
