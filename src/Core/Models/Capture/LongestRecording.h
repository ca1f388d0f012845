#pragma once

#include <chrono>

/// A recording ends by itself after this time. Narration is recorded and transcribed up to here.
inline constexpr std::chrono::minutes longestRecording{30};
