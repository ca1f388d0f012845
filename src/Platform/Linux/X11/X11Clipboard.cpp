#include "Platform/Linux/X11/X11Clipboard.h"

#include "Platform/Linux/X11/X11Property.h"
#include "Platform/Linux/X11/X11SelectionNotice.h"
#include "Platform/Linux/X11/X11ServerGrab.h"
#include "Platform/Linux/X11/X11Windows.h"

#include <algorithm>
#include <array>
#include <utility>

X11Clipboard::X11Clipboard(std::function<void()> changed, std::function<void(qint32)> wasRead)
    : changed_(std::move(changed)),
      wasRead_(std::move(wasRead)),
      events_([this](const xcb_generic_event_t& event) { handle(event); }) {
    // The server refuses all other requests of an extension before this one.
    x_.reply(xcb_xfixes_query_version_reply,
             xcb_xfixes_query_version(x_, XCB_XFIXES_MAJOR_VERSION, XCB_XFIXES_MINOR_VERSION));
    ownerEvent_ = xcb_get_extension_data(x_, &xcb_xfixes_id)->first_event + XCB_XFIXES_SELECTION_NOTIFY;

    const quint32 propertyChanges = XCB_EVENT_MASK_PROPERTY_CHANGE;
    x_.check(xcb_create_window_checked(x_, XCB_COPY_FROM_PARENT, window_, x_.root(), 0, 0, 1, 1, 0,
                                       XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK,
                                       &propertyChanges));
    constexpr quint32 allChanges = XCB_XFIXES_SELECTION_EVENT_MASK_SET_SELECTION_OWNER |
                                   XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_WINDOW_DESTROY |
                                   XCB_XFIXES_SELECTION_EVENT_MASK_SELECTION_CLIENT_CLOSE;
    x_.check(xcb_xfixes_select_selection_input_checked(x_, x_.root(), selection_, allChanges));
}

qint64 X11Clipboard::changeCount() {
    catchUp();
    return changeCount_;
}

qint64 X11Clipboard::copyCount() {
    catchUp();
    return copyCount_;
}

bool X11Clipboard::wasEmptyBefore() {
    catchUp();
    return refiller_ != 0;
}

std::optional<qint64> X11Clipboard::write(const QString& text, std::optional<qint64> expectedChangeCount) {
    const QByteArray bytes = text.toUtf8();
    constexpr qint64 spaceForTheRequest = 64;
    if (bytes.size() > qint64{xcb_get_maximum_request_length(x_)} * 4 - spaceForTheRequest) return std::nullopt;

    const X11ServerGrab nobodyCopiesMeanwhile(x_);
    catchUp();
    if (expectedChangeCount && *expectedChangeCount != changeCount_) return std::nullopt;
    text_ = bytes;
    textTime_ = serverTime_;
    xcb_set_selection_owner(x_, window_, selection_, textTime_);
    return isOwner() ? std::optional(changeCount()) : std::nullopt;
}

std::optional<QString> X11Clipboard::writtenText() {
    return isOwner() ? std::optional(QString::fromUtf8(text_)) : std::nullopt;
}

void X11Clipboard::leaveToManager() {
    const xcb_atom_t manager = x_.atom("CLIPBOARD_MANAGER");
    if (text_.isEmpty() || !isOwner() || ownerOf(manager) == XCB_NONE) return;
    // The property, which doesn't exist, could choose some of the text's forms.
    xcb_convert_selection(x_, window_, manager, x_.atom("SAVE_TARGETS"), x_.atom("BRIVANTA_FORMS"), serverTime_);
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    while (!hasManagerAnswered_) {
        const X11Event event = x_.waitForEvent({}, end);
        if (!event) return;
        handle(*event);
    }
}

xcb_window_t X11Clipboard::ownerOf(xcb_atom_t selection) const {
    return x_.reply(xcb_get_selection_owner_reply, xcb_get_selection_owner(x_, selection))->owner;
}

void X11Clipboard::catchUp() {
    // Adding nothing to a property changes it all the same, and the event tells the time.
    xcb_change_property(x_, XCB_PROP_MODE_APPEND, window_, x_.atom("BRIVANTA_TIME"), XCB_ATOM_INTEGER, 32, 0, nullptr);
    x_.reply(xcb_get_input_focus_reply, xcb_get_input_focus(x_));
    events_.deliver();
}

void X11Clipboard::handle(const xcb_generic_event_t& event) {
    if (eventType(event) == ownerEvent_) {
        noticeOwner(reinterpret_cast<const xcb_xfixes_selection_notify_event_t&>(event));
    } else if (eventType(event) == XCB_PROPERTY_NOTIFY) {
        serverTime_ = reinterpret_cast<const xcb_property_notify_event_t&>(event).time;
    } else if (eventType(event) == XCB_SELECTION_REQUEST) {
        answer(reinterpret_cast<const xcb_selection_request_event_t&>(event));
    } else if (eventType(event) == XCB_SELECTION_NOTIFY) {
        hasManagerAnswered_ = true;
    }
}

void X11Clipboard::noticeOwner(const xcb_xfixes_selection_notify_event_t& change) {
    const bool wasEmpty = std::exchange(isEmpty_, change.owner == XCB_NONE);
    // A program that closes copies nothing.
    if (change.subtype != XCB_XFIXES_SELECTION_EVENT_SET_SELECTION_OWNER) return;
    // Every window's identifier starts with that of the program that made it.
    const quint32 program = change.owner & ~xcb_get_setup(x_)->resource_id_mask;
    if (wasEmpty || program != refiller_) refiller_ = wasEmpty ? program : 0;
    constexpr xcb_timestamp_t fastestCopyMs = 100;
    const xcb_timestamp_t sinceLastMs = change.timestamp - std::exchange(changedAt_, change.timestamp);
    if (++changeCount_ == 1 || sinceLastMs >= fastestCopyMs) ++copyCount_;
    changed_();
}

void X11Clipboard::answer(const xcb_selection_request_event_t& request) const {
    // Old programs name no property and mean that of the form they ask for.
    const xcb_atom_t property = request.property == XCB_NONE ? request.target : request.property;
    sendSelectionNotice(x_, {.time = request.time,
                             .requestor = request.requestor,
                             .selection = request.selection,
                             .target = request.target,
                             .property = deliver(request, property) ? property : xcb_atom_t{XCB_NONE}});
}

/// Leaves the text, or the list of its forms, on the window of the program that pastes; false for other forms.
bool X11Clipboard::deliver(const xcb_selection_request_event_t& request, xcb_atom_t property) const {
    const auto leave = [&](xcb_atom_t type, quint8 bits, qsizetype count, const void* data) {
        xcb_change_property(x_, XCB_PROP_MODE_REPLACE, request.requestor, property, type, bits,
                            static_cast<quint32>(count), data);
        return true;
    };
    const std::array plainText{x_.atom("UTF8_STRING"), x_.atom("text/plain;charset=utf-8")};
    const std::array forms{x_.atom("TARGETS"), x_.atom("TIMESTAMP"), x_.atom("MULTIPLE"), plainText[0], plainText[1]};
    if (request.target == forms[0]) return leave(XCB_ATOM_ATOM, 32, std::ssize(forms), forms.data());
    if (request.target == forms[1]) return leave(XCB_ATOM_INTEGER, 32, 1, &textTime_);
    if (request.target == forms[2]) return deliverSeveral(request, property);
    const bool isPlainText = std::ranges::find(plainText, request.target) != plainText.end();
    if (!isPlainText) return false;
    leave(request.target, 8, text_.size(), text_.constData());
    for (const DesktopWindow& reader : X11Windows::describe(x_, {request.requestor})) {
        wasRead_(reader.processIdentifier);
    }
    return true;
}

/// Clipboard managers ask for all forms at once: the property names each, and another property for it.
bool X11Clipboard::deliverSeveral(const xcb_selection_request_event_t& request, xcb_atom_t property) const {
    const auto pairs = xcb_get_property(x_, false, request.requestor, property, XCB_GET_PROPERTY_TYPE_ANY, 0, 64);
    std::vector<quint32> asked = X11Property::numbers(x_, pairs);
    for (std::size_t i = 0; i + 1 < asked.size(); i += 2) {
        xcb_selection_request_event_t one = request;
        one.target = asked[i];
        const bool isNested = one.target == request.target;
        if (isNested || !deliver(one, asked[i + 1])) asked[i + 1] = XCB_NONE;
    }
    xcb_change_property(x_, XCB_PROP_MODE_REPLACE, request.requestor, property, x_.atom("ATOM_PAIR"), 32,
                        static_cast<quint32>(asked.size()), asked.data());
    return !asked.empty();
}
