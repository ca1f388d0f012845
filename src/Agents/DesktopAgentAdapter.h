#pragma once

#include "Core/Async/Async.h"
#include "Core/Models/Library/AgentDescriptor.h"
#include "Core/Time/Clock.h"
#include "Platform/InstalledApplications.h"
#include "Platform/RunningApplications.h"

#include <functional>

/// Whether an agent is in front, as far as the desktop tells.
struct AgentTargetVerification {
    bool isVerified = false;
    std::optional<DesktopWindow> window;            ///< its window in front, when it is verified
    std::optional<QString> activeBundleIdentifier;  ///< of the program in front at the last look
};

/// Opens the application of one agent, or brings it to the front. It never types: the user pastes. For the interface
/// thread.
class DesktopAgentAdapter {
  public:
    /// Throws X11ConnectionLost when there is no desktop.
    DesktopAgentAdapter(Clock& clock, AgentDescriptor descriptor, InstalledApplication application);

    const AgentDescriptor& descriptor() const { return descriptor_; }
    /// The agent is a page in a browser: it can't open a ZIP by its path, and has to be given the file itself.
    bool needsFile() const { return InstalledApplications::showsWebPages(application_); }

    /// Throws LaunchError, also when no window appears.
    Async<> activate() const;
    /// The same for a user who is to paste there. `validate` throws when there is nothing good to paste any more; it is
    /// asked before the application is opened, and again before it comes to the front. Returns the agent's window.
    Async<DesktopWindow> openForManualPaste(std::function<Async<>()> validate) const;

    /// Gives the application two seconds to come to the front.
    Async<AgentTargetVerification> verifyTarget(DesktopWindow opened) const;

  private:
    Async<DesktopWindow> open() const;
    std::optional<DesktopWindow> windowOfSameProgram() const;
    std::optional<DesktopWindow> windowSince(const std::vector<DesktopWindow>& before) const;

    Clock& clock_;
    const AgentDescriptor descriptor_;
    const InstalledApplication application_;
    const RunningApplications applications_;
};
