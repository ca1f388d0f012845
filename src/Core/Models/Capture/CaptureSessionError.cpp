#include "Core/Models/Capture/CaptureSessionError.h"

CaptureSessionError CaptureSessionError::unableToCreateWorkingDirectory(const QString& reason) {
    return {Kind::unableToCreateWorkingDirectory, QStringLiteral("Unable to create the capture workspace: ") + reason};
}

CaptureSessionError CaptureSessionError::collectorFailed(CaptureChannel channel, const QString& message) {
    return {Kind::collectorFailed,
            QStringLiteral("The ") + rawValue(channel) + QStringLiteral(" collector failed: ") + message};
}

CaptureSessionError CaptureSessionError::sessionAlreadyRunning() {
    return {Kind::sessionAlreadyRunning, QStringLiteral("A vantle session is already running.")};
}

CaptureSessionError CaptureSessionError::sessionStartCancelled() {
    return {Kind::sessionStartCancelled, QStringLiteral("The vantle session was stopped while it was preparing.")};
}

CaptureSessionError CaptureSessionError::corePermissionsMissing() {
    return {Kind::corePermissionsMissing,
            QStringLiteral("Screen recording, microphone, and Accessibility are required. The on-device speech model "
                           "is optional.")};
}

FocusCaptureError::FocusCaptureError()
    : Error(QStringLiteral("The frontmost application changed before the focus evidence could be captured.")) {}
