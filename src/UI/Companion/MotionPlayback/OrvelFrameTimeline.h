#pragma once

#include <vector>

struct OrvelFrameSequence;

/// Tells which frame of a sequence is due at a time of play.
struct OrvelFrameTimeline {
    OrvelFrameTimeline() = default;
    explicit OrvelFrameTimeline(const OrvelFrameSequence& sequence);

    double duration() const { return boundaries.empty() ? 0 : boundaries.back(); }

    /// The number of frames once the play is over, and so in a loop too for an instant before it starts again.
    int index(double time, bool looping) const;
    /// How long the frame that is due will still be.
    double remaining(double time, bool looping) const;

    std::vector<double> boundaries;  ///< when each frame ends, in seconds
};
