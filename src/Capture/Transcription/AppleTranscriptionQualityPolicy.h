#pragma once

#include "Core/Models/Session/TranscriptSegment.h"

#include <vector>

/// Judges whether the system's own speech recogniser has understood enough.
namespace AppleTranscriptionQualityPolicy {

/// True when too much of the transcript is uncertain, so that a better engine should transcribe the recording.
bool needsFallback(const std::vector<TranscriptSegment>& segments);

}  // namespace AppleTranscriptionQualityPolicy
