#include "Platform/EscapeKeyMonitor.h"
#include "Platform/Linux/X11/X11EventSource.h"
#include "Platform/Linux/X11/X11KeyGrab.h"
#include "Platform/Linux/X11/X11Presses.h"

#include <QGuiApplication>
#include <QKeyEvent>

#include <X11/keysym.h>
#include <algorithm>
#include <xcb/xcb_keysyms.h>

namespace {

/// There may be several, and the user may have moved them.
std::vector<xcb_keycode_t> escapeKeys(const X11Connection& x) {
    const std::unique_ptr<xcb_key_symbols_t, decltype(&xcb_key_symbols_free)> symbols(xcb_key_symbols_alloc(x),
                                                                                      xcb_key_symbols_free);
    const std::unique_ptr<xcb_keycode_t, X11Free> keys(xcb_key_symbols_get_keycode(symbols.get(), XK_Escape));
    std::vector<xcb_keycode_t> result;
    for (const xcb_keycode_t* key = keys.get(); key && *key != XCB_NO_SYMBOL; ++key) result.push_back(*key);
    return result;
}

}  // namespace

EscapeKeyMonitor::EscapeKeyMonitor(std::function<void()> onPress, OtherPrograms others) : onPress_(std::move(onPress)) {
    qApp->installEventFilter(this);

    const std::vector<xcb_keycode_t> keys = escapeKeys(X11Connection::forQuestions());
    if (others == OtherPrograms::DoNotGetIt) grab_ = new X11KeyGrab(keys, [this] { onPress_(); });
    // Also with a grab: while a program holds the whole keyboard, as it does with an open menu, no grab gets a key.
    const auto notice = [this, keys](const xcb_generic_event_t& event) {
        const auto* const press = X11Presses::in(event);
        if (press && !QGuiApplication::focusWindow() && std::ranges::count(keys, press->detail)) onPress_();
    };
    otherPrograms_ = std::make_unique<X11EventSource>(notice);
    X11Presses::follow(otherPrograms_->connection(), XCB_INPUT_XI_EVENT_MASK_RAW_KEY_PRESS);
}

EscapeKeyMonitor::~EscapeKeyMonitor() {
    if (grab_) grab_->endWhenReleased();
}

bool EscapeKeyMonitor::eventFilter(QObject* /*receiver*/, QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride && event->type() != QEvent::KeyPress) return false;
    if (static_cast<const QKeyEvent*>(event)->key() != Qt::Key_Escape) return false;
    event->accept();  // or it would act as a shortcut
    if (event->type() == QEvent::KeyPress) onPress_();
    return true;
}
