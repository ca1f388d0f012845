#pragma once

#include "Core/Time/Clock.h"
#include "Platform/RunningApplication.h"

#include <optional>
#include <set>

/// Tells whether pictures of the screen might show a password manager though its windows are left out of them: while it
/// is in front or in miniature among the windows to switch to, and for half a second after that or after it has closed.
/// A compositor may still be fading it out.
class CredentialVisibility {
  public:
    explicit CredentialVisibility(const Clock& clock) : clock_(clock) {}

    /// To be told when another application comes to the front, and before each question.
    void noteFrontmost(const std::optional<RunningApplication>& application);
    /// The processes of all password managers with a window on the screen, and whether that may also be seen in
    /// miniature.
    void noteWindowsOf(std::set<qint32> processes, bool mayBeInMiniature);

    bool isPossible() const;

  private:
    const Clock& clock_;
    bool isInFront_ = false;
    std::set<qint32> processes_;
    std::optional<std::chrono::nanoseconds> goneAt_;
};
