#pragma once

#include "Platform/Linux/X11/X11EventSource.h"

#include <optional>
#include <xcb/xfixes.h>

/// The selection named CLIPBOARD: counts its owners, and is one when there is a text to paste. Belongs to one thread.
class X11Clipboard {
  public:
    /// `changed` is called whenever the count has moved, `wasRead` with the process that has got the text.
    X11Clipboard(std::function<void()> changed, std::function<void(qint32)> wasRead);

    qint64 changeCount();
    qint64 copyCount();
    bool wasEmptyBefore();
    std::optional<qint64> write(const QString& text, std::optional<qint64> expectedChangeCount);
    std::optional<QString> writtenText();
    /// Some desktops keep a program's text beyond its end only when it asks for that. Waits a second at most.
    void leaveToManager();

  private:
    xcb_window_t ownerOf(xcb_atom_t selection) const;
    bool isOwner() const { return ownerOf(selection_) == window_; }
    /// Takes in everything that has happened up to now, and notes what time it is for the display server.
    void catchUp();
    void handle(const xcb_generic_event_t& event);
    void noticeOwner(const xcb_xfixes_selection_notify_event_t& change);
    void answer(const xcb_selection_request_event_t& request) const;
    bool deliver(const xcb_selection_request_event_t& request, xcb_atom_t property) const;
    bool deliverSeveral(const xcb_selection_request_event_t& request, xcb_atom_t property) const;

    std::function<void()> changed_;
    std::function<void(qint32)> wasRead_;
    X11EventSource events_;
    X11Connection& x_ = events_.connection();
    xcb_atom_t selection_ = x_.atom("CLIPBOARD");
    xcb_window_t window_ = xcb_generate_id(x_);
    quint8 ownerEvent_;
    qint64 changeCount_ = 0;
    qint64 copyCount_ = 0;
    xcb_timestamp_t changedAt_ = 0;
    bool isEmpty_ = false;
    bool hasManagerAnswered_ = false;
    quint32 refiller_ = 0;  ///< the program that found the clipboard empty, as long as nobody else copies
    xcb_timestamp_t serverTime_ = XCB_CURRENT_TIME;
    QByteArray text_;
    xcb_timestamp_t textTime_ = XCB_CURRENT_TIME;
};
