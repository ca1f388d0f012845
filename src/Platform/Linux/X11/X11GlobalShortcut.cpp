#include "Platform/Linux/X11/X11GlobalShortcut.h"

#include "Platform/KeyPlaces.h"
#include "Platform/Linux/X11/X11KeyLetters.h"

#include <QStringList>
#include <QTimer>

#include <map>
#include <mutex>

namespace {

/// Caps Lock, Num Lock and Scroll Lock, each of which makes the same keys another combination.
constexpr quint16 locks = XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2 | XCB_MOD_MASK_5;

constexpr quint16 allModifiers = 0xFF;

/// All combinations that this application has now, for the threads that watch the keyboard.
struct TakenCombinations {
    std::mutex mutex;
    std::map<std::pair<xcb_keycode_t, quint16>, X11GlobalShortcut*> owners;
} taken;

std::pair<xcb_keycode_t, quint16> combinationOf(xcb_keycode_t key, quint16 state) {
    return {key, state & allModifiers & ~locks};
}

quint16 modifiersOf(const AppShortcut& shortcut) {
    quint16 modifiers = 0;
    if (shortcut.modifierRawValue & AppShortcut::shift) modifiers |= XCB_MOD_MASK_SHIFT;
    if (shortcut.modifierRawValue & AppShortcut::control) modifiers |= XCB_MOD_MASK_CONTROL;
    if (shortcut.modifierRawValue & AppShortcut::option) modifiers |= XCB_MOD_MASK_1;
    if (shortcut.modifierRawValue & AppShortcut::command) modifiers |= XCB_MOD_MASK_4;
    return modifiers;
}

/// What the key is called in combinations: in each layout that the user can switch to, since the shortcut keeps its
/// place when the layout changes.
QStringList labelsOf(quint16 keyCode, xcb_keycode_t key) {
    QStringList labels;
    for (const char letter : X11KeyLetters::allLettersAt(X11Connection::forQuestions(), key)) {
        labels.push_back(QString(QLatin1Char(letter)).toUpper());
    }
    const QString atPlace = AppShortcut::defaultKeyLabel(keyCode);
    const bool isLetter = atPlace.size() == 1 && atPlace >= u"A" && atPlace <= u"Z";
    return isLetter ? labels : labels << atPlace;
}

void requireUnused(AppShortcut shortcut, xcb_keycode_t key) {
    for (const QString& label : labelsOf(shortcut.keyCode, key)) {
        shortcut.keyLabel = label;
        if (shortcut.isUsedByAllPrograms()) throw GlobalShortcutError::usedByAllPrograms(shortcut.displayText());
    }
}

}  // namespace

std::unique_ptr<GlobalShortcutRegistration> SystemGlobalShortcutRegistrar::registerShortcut(
    const AppShortcut& shortcut, std::function<void()> onPress) {
    const std::optional<quint32> key = KeyPlaces::nativeScanCode(shortcut.keyCode);
    if (!key) throw GlobalShortcutError::unavailable();
    requireUnused(shortcut, xcb_keycode_t(*key));
    try {
        return std::make_unique<X11GlobalShortcut>(xcb_keycode_t(*key), modifiersOf(shortcut), std::move(onPress));
    } catch (const Error&) {
        throw GlobalShortcutError::unavailable();
    }
}

X11GlobalShortcut::X11GlobalShortcut(xcb_keycode_t key, quint16 modifiers, std::function<void()> onPress)
    : combination_(key, modifiers),
      onPress_(std::move(onPress)),
      source_([this](const xcb_generic_event_t& event) { handle(event); }),
      grabs_(source_.connection()) {
    const X11Connection& x = source_.connection();
    for (quint16 locked = 0; locked <= locks; ++locked) {
        if ((locked & ~locks) != 0) continue;
        x.check(xcb_grab_key_checked(x, false, x.root(), modifiers | locked, key, XCB_GRAB_MODE_ASYNC,
                                     XCB_GRAB_MODE_ASYNC));
    }
    const std::scoped_lock lock(taken.mutex);
    taken.owners.emplace(combination_, this);
}

X11GlobalShortcut::~X11GlobalShortcut() {
    const std::scoped_lock lock(taken.mutex);
    taken.owners.erase(combination_);
}

bool X11GlobalShortcut::takes(xcb_keycode_t key, quint16 state) {
    const std::scoped_lock lock(taken.mutex);
    return taken.owners.contains(combinationOf(key, state));
}

void X11GlobalShortcut::noteCopy(xcb_keycode_t key, quint16 state, xcb_timestamp_t time) {
    const std::scoped_lock lock(taken.mutex);
    const auto found = taken.owners.find(combinationOf(key, state));
    if (found == taken.owners.end()) return;
    QMetaObject::invokeMethod(
        &found->second->source_, [owner = found->second, time] { owner->handleCopy(time); }, Qt::QueuedConnection);
}

void X11GlobalShortcut::handleCopy(xcb_timestamp_t press) {
    constexpr xcb_timestamp_t heldMs = 1000;  // until then, the keyboard has begun to repeat the key
    const bool isRepeated = press - std::exchange(copied_, press) < heldMs;
    source_.catchUp();
    if (isRepeated || pressed_ == press || std::exchange(isWaiting_, true)) return;
    pressOnceKeyboardIsFree();
}

void X11GlobalShortcut::pressOnceKeyboardIsFree() {
    if (!isWaiting_) return;
    if (grabs_.isKeyboardTaken()) {
        QTimer::singleShot(50, &source_, [this] { pressOnceKeyboardIsFree(); });
        return;
    }
    isWaiting_ = false;
    onPress_();
}

void X11GlobalShortcut::handle(const xcb_generic_event_t& event) {
    const auto& key = reinterpret_cast<const xcb_key_press_event_t&>(event);
    if (eventType(event) == XCB_KEY_RELEASE) {
        released_ = key.time;
        return;
    }
    // A key that is held down is released and pressed again at once, which no finger can do.
    constexpr xcb_timestamp_t atOnceMs = 5;
    if (eventType(event) != XCB_KEY_PRESS) return;
    pressed_ = key.time;
    isWaiting_ = false;
    if (key.time - released_ > atOnceMs) onPress_();
}
