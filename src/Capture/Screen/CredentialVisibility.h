#pragma once

#include "Core/Time/Clock.h"
#include "Platform/RunningApplication.h"

#include <optional>
#include <set>

/// Tells whether pictures of the screen might show a password manager though its windows are left out of them: while it
/// is in front or the compositor may draw it elsewhere than at its place, and for a moment after that or after one of
/// its windows has gone. They may still be fading or sliding.
class CredentialVisibility {
  public:
    explicit CredentialVisibility(const Clock& clock) : clock_(clock) {}

    /// To be told when another application comes to the front, and before each question.
    void noteFrontmost(const std::optional<RunningApplication>& application);
    /// The windows of all password managers that have a place on the screen, and whether one of these or a hidden one
    /// may also be seen elsewhere.
    void noteWindows(std::set<quint32> onScreen, bool mayBeElsewhere);

    bool isPossible() const;

  private:
    const Clock& clock_;
    bool isInFront_ = false;
    std::set<quint32> onScreen_;
    std::optional<std::chrono::nanoseconds> goneAt_;
};
