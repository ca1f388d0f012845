#pragma once

#include "Core/StopCheck.h"
#include "Core/Time/Clock.h"

/// The time limit of one bundle build, which begins with this object. Stands wherever a StopCheck is taken.
///
/// Throws VantleBundleError: `buildTimedOut` when the time is over and, for callers make no difference, when the build
/// was cancelled.
class BundleBuildDeadline {
  public:
    BundleBuildDeadline(const Clock& clock, double timeoutSeconds, std::stop_token stop);

    void operator()() const;

    /// For the packing of the ZIP, which begins now: the same, and `zipTimedOut` after a time of its own.
    StopCheck forArchive(double timeoutSeconds) const;

  private:
    bool hasPassed(double seconds, std::chrono::nanoseconds start) const;

    const Clock* clock_;
    std::chrono::nanoseconds start_;
    double timeoutSeconds_;
    std::stop_token stop_;
};
