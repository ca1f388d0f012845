#pragma once

#include "Core/Models/Session/TranscriptSegment.h"

#include <vector>

/// Holds what an engine has transcribed: the segments that stay, and the latest one as long as the engine may change
/// it. For one thread.
class SegmentStorage {
  public:
    /// Starts anew, empty.
    void reset();

    /// Takes a segment, unless it has no text or the storage is closed, and gives it back as it is kept. A segment that
    /// starts within a quarter of a second of the latest changeable one is a new version of it and gets its identifier.
    std::optional<TranscriptSegment> accept(TranscriptSegment segment);

    /// Holds this finished transcript and takes nothing more.
    void replaceWith(const std::vector<TranscriptSegment>& segments);

    /// Takes nothing more. The segment that could still change stays as it is.
    void closeAndFinishVolatile();

    /// What stays, in the order of time.
    std::vector<TranscriptSegment> snapshot() const;

  private:
    void finishVolatile();
    void keep(const TranscriptSegment& segment);

    std::vector<TranscriptSegment> recordedSegments_;
    std::optional<TranscriptSegment> latestVolatile_;
    bool isAccepting_ = true;
};
