#include "Bundle/FinalNarration.h"

#include "Bundle/ByTime.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>

std::vector<TranscriptSegment> finalNarration(const std::vector<TranscriptSegment>& transcript) {
    std::vector<TranscriptSegment> narration;
    std::ranges::copy_if(transcript, std::back_inserter(narration), [](const TranscriptSegment& segment) {
        return segment.isFinal && !Text::isBlank(segment.text);
    });
    std::ranges::sort(narration, ByTime());
    return narration;
}
