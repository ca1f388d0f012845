#pragma once

#include "Platform/Linux/ApplicationIdentities.h"
#include "Platform/Linux/X11/X11EventSource.h"

#include <map>
#include <mutex>

/// Whose the windows of the desktop are, found out beforehand for those who can't wait for it.
///
/// Follows the desktop on the event loop of the thread that made it; answers on any thread, from memory.
class WindowOwners {
  public:
    /// Throws X11ConnectionLost when there is no desktop.
    WindowOwners();

    /// Nothing for a window that has only just appeared. Takes the window of a program as well as the frame that the
    /// window manager has put around it.
    std::optional<RunningApplication> ownerOf(quint32 window) const;

  private:
    void refresh();

    ApplicationIdentities identities_;
    X11EventSource events_;
    mutable std::mutex lock_;  ///< held for single steps only
    std::map<quint32, RunningApplication> owners_;
};
