#include "Capture/Screen/CredentialVisibility.h"

#include "Capture/Privacy/CapturePrivacyPolicy.h"

#include <algorithm>

void CredentialVisibility::noteFrontmost(const std::optional<RunningApplication>& application) {
    const bool wasInFront = isInFront_;
    isInFront_ = application && CapturePrivacyPolicy::isCredentialApplication(*application);
    if (wasInFront && !isInFront_) goneAt_ = clock_.monotonic();
}

void CredentialVisibility::noteWindows(std::set<quint32> onScreen, bool mayBeElsewhere) {
    if (mayBeElsewhere || !std::ranges::includes(onScreen, onScreen_)) goneAt_ = clock_.monotonic();
    onScreen_ = std::move(onScreen);
}

bool CredentialVisibility::isPossible() const {
    // Some slide for half a second, and begin late when the machine is busy.
    constexpr std::chrono::milliseconds untilSurelyGone(750);
    return isInFront_ || (goneAt_ && clock_.monotonic() - *goneAt_ < untilSurelyGone);
}
