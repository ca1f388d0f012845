#include "Capture/Screen/CredentialVisibility.h"

#include "Capture/Privacy/CapturePrivacyPolicy.h"

#include <algorithm>

void CredentialVisibility::noteFrontmost(const std::optional<RunningApplication>& application) {
    const bool wasInFront = isInFront_;
    isInFront_ = application && CapturePrivacyPolicy::isCredentialApplication(*application);
    if (wasInFront && !isInFront_) goneAt_ = clock_.monotonic();
}

void CredentialVisibility::noteWindowsOf(std::set<qint32> processes, bool mayBeInMiniature) {
    const bool isInMiniature = mayBeInMiniature && !processes.empty();
    if (isInMiniature || !std::ranges::includes(processes, processes_)) goneAt_ = clock_.monotonic();
    processes_ = std::move(processes);
}

bool CredentialVisibility::isPossible() const {
    constexpr std::chrono::milliseconds untilSurelyGone(500);
    return isInFront_ || (goneAt_ && clock_.monotonic() - *goneAt_ < untilSurelyGone);
}
