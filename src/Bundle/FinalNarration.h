#pragma once

#include "Core/Models/Session/TranscriptSegment.h"

#include <vector>

/// What the user said in the recording, in the order of time: without results that the engine may still change and
/// without silence.
std::vector<TranscriptSegment> finalNarration(const std::vector<TranscriptSegment>& transcript);
