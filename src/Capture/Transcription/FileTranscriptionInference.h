#pragma once

#include "Capture/Transcription/FileTranscriptionToken.h"

#include <chrono>
#include <functional>
#include <span>
#include <stop_token>
#include <vector>

/// The speech engine behind a file transcription: it recognises one window of sound, 16 kHz mono, at most 64 seconds.
///
/// It blocks the background thread that calls it. It keeps to the time limit itself, by throwing an error whose message
/// tells the user why this part of the recording has no transcript; the window is then tried once more. When a stop is
/// requested it ends soon with a CancelledError.
using FileTranscriptionInference = std::function<std::vector<FileTranscriptionToken>(
    std::span<const float> samples, std::chrono::nanoseconds timeLimit, std::stop_token stop)>;
