#pragma once

#include "Core/Error.h"

/// The desktop did not deliver its pictures in time.
class ScreenCaptureDeadlineError final : public Error {
  public:
    explicit ScreenCaptureDeadlineError(qint64 milliseconds)
        : Error(QStringLiteral("ScreenCaptureKit did not complete within %1 ms.").arg(milliseconds)) {}
};
