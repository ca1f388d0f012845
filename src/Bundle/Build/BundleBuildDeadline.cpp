#include "Bundle/Build/BundleBuildDeadline.h"

#include "Core/Models/Bundle/VantleBundleError.h"

BundleBuildDeadline::BundleBuildDeadline(const Clock& clock, double timeoutSeconds, std::stop_token stop)
    : clock_(&clock), start_(clock.monotonic()), timeoutSeconds_(timeoutSeconds), stop_(std::move(stop)) {}

void BundleBuildDeadline::operator()() const {
    if (stop_.stop_requested() || hasPassed(timeoutSeconds_, start_)) {
        throw VantleBundleError::buildTimedOut(timeoutSeconds_);
    }
}

StopCheck BundleBuildDeadline::forArchive(double timeoutSeconds) const {
    return [deadline = *this, timeoutSeconds, start = clock_->monotonic()] {
        deadline();
        if (deadline.hasPassed(timeoutSeconds, start)) throw VantleBundleError::zipTimedOut(timeoutSeconds);
    };
}

bool BundleBuildDeadline::hasPassed(double seconds, std::chrono::nanoseconds start) const {
    return std::chrono::duration<double>(clock_->monotonic() - start).count() >= seconds;
}
