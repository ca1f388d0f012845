#pragma once

#include "Platform/Linux/ApplicationIdentities.h"
#include "Platform/Linux/X11/X11Connection.h"

#include <map>
#include <mutex>
#include <thread>

/// Whose the windows of the desktop are, found out beforehand for those who can't wait for it.
///
/// Follows the desktop on a thread of its own, because a look at all windows takes too long for any other. Answers on
/// any thread, from memory.
class WindowOwners {
  public:
    /// Throws X11ConnectionLost when there is no desktop.
    WindowOwners();

    /// Nothing for a window that has only just appeared. Takes the window of a program as well as the frame that the
    /// window manager has put around it. One that has just closed is still known: a click may have closed it.
    std::optional<RunningApplication> ownerOf(quint32 window) const;
    /// The program's window in this frame, or the window itself; 0 for menus and what else no manager cares for.
    quint32 managedWindow(quint32 window) const;

  private:
    struct Owner {
        RunningApplication application;
        quint32 managedWindow = 0;
        std::optional<std::chrono::steady_clock::time_point> closedAt;

        /// Not for long, since the server gives the same number to a window of another program some day.
        bool isKnown() const;
    };

    void follow(const std::stop_token& stop);
    bool isAboutWindows(const xcb_generic_event_t& event) const;
    void refresh();

    ApplicationIdentities identities_;
    X11Connection x_;
    mutable std::mutex lock_;  ///< held for single steps only
    std::map<quint32, Owner> owners_;
    std::jthread thread_;
};
