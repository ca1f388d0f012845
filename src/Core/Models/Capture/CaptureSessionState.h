#pragma once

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
