#pragma once

#include "Core/Text/RawValue.h"

/// The source that observed something during a recording.
enum class CaptureChannel {
    screen,
    microphone,
    transcription,
    focus,
    application,
    window,
    url,
    clipboard,
    accessibility,
    interaction,
};

template <>
struct RawValues<CaptureChannel> {
    static constexpr std::array texts{"screen", "microphone", "transcription", "focus",         "application",
                                      "window", "url",        "clipboard",     "accessibility", "interaction"};
};
