#pragma once

#include "Core/Models/Session/TranscriptSegment.h"

#include <vector>

/// What the user said in the recording, in the order of time: without results that the engine may still change and
/// without silence.
std::vector<TranscriptSegment> finalNarration(const std::vector<TranscriptSegment>& transcript);

/// Whether a transcript segment, or the quote of one, is certainly the user's. Words that may have come from the
/// loudspeakers are never taken for theirs.
template <typename Words>
bool isUsers(const Words& words) {
    return !words.mayBeFromLoudspeakers.value_or(false);
}
