#include "UI/KeyboardPlace.h"

#include "Style/ScreenReader.h"
#include "Style/UserHands.h"

#include <QAccessible>
#include <QQuickItem>

#include <ranges>

using namespace std::chrono_literals;

namespace {

constexpr const char* cursorPosition = "cursorPosition";
constexpr const char* focusReason = "focusReason";

QString nameOf(QQuickItem& item) {
    const QAccessibleInterface* const accessible = QAccessible::queryAccessibleInterface(&item);
    return accessible ? accessible->text(QAccessible::Name) : QString();
}

bool canBeUsed(const QQuickItem* item) { return item && item->window() && item->isVisible() && item->isEnabled(); }

/// Lists, pages and other things around the controls can have the keyboard as well, and then nobody knows where it is.
bool isControl(QQuickItem* item) {
    return canBeUsed(item) && (item->activeFocusOnTab() || (!item->isFocusScope() && !nameOf(*item).isEmpty()));
}

void collectControls(QQuickItem& place, std::vector<QQuickItem*>& found) {
    if (!canBeUsed(&place)) return;
    if (place.activeFocusOnTab()) found.push_back(&place);
    for (QQuickItem* const child : place.childItems()) collectControls(*child, found);
}

bool isDestructive(const QQuickItem* control) { return control->property("isDestructive").toBool(); }

bool isMainAction(const QQuickItem* control) { return control->property("highlighted").toBool(); }

/// As a button is while it does what it is for. One that removes something has done so.
bool isOutForAMoment(const QQuickItem* control) {
    return control && control->window() && control->isVisible() && !control->isEnabled() && !isDestructive(control);
}

QPointF middle(const QQuickItem& item, const QQuickItem& place) {
    return item.mapToItem(&place, QPointF(item.width() / 2, item.height() / 2));
}

}  // namespace

KeyboardPlace::KeyboardPlace(QQuickWindow& window) : QObject(&window), window_(window) {
    // What comes in the place of something takes a moment to be laid out, and flows may give the keyboard themselves.
    settling_.setInterval(100ms);
    settling_.setSingleShot(true);
    connect(&settling_, &QTimer::timeout, this, &KeyboardPlace::settle);
    window.installEventFilter(this);
    connect(&window, &QQuickWindow::activeFocusItemChanged, this, &KeyboardPlace::follow);
}

void KeyboardPlace::follow() {
    settling_.start();
    QQuickItem* const item = window_.activeFocusItem();
    if (!item) return;
    connect(item, &QQuickItem::visibleChanged, &settling_, qOverload<>(&QTimer::start), Qt::UniqueConnection);
    if (isControl(item) && item != given_) remember(*item);
}

bool KeyboardPlace::eventFilter(QObject* /*window*/, QEvent* event) {
    if (event->type() == QEvent::KeyPress && given_) remember(*given_);
    if (event->type() == QEvent::Hide) wasHidden_ = true;
    if (event->type() == QEvent::FocusIn && std::exchange(wasHidden_, false)) {
        // For Qt Quick the keyboard has never left it, and screen readers would be told of the window only.
        const auto tell = [this] {
            if (QQuickItem* const item = window_.activeFocusItem()) ScreenReader::follow(item);
        };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    }
    return false;
}

void KeyboardPlace::remember(QQuickItem& item) {
    given_.clear();
    std::erase_if(controls_, [&](const Control& control) { return control.item == &item; });
    Control control{.item = &item, .name = nameOf(item), .cursor = item.property(cursorPosition)};
    if (control.cursor.isValid()) {
        connect(&item, SIGNAL(cursorPositionChanged()), this, SLOT(noteCursor()), Qt::UniqueConnection);
    }
    for (QQuickItem* place = item.parentItem(); place; place = place->parentItem()) {
        control.around.push_back({place, middle(item, *place)});
    }
    controls_.push_back(std::move(control));
    constexpr std::size_t enough = 20;
    if (controls_.size() > enough) controls_.pop_front();
}

void KeyboardPlace::noteCursor() {
    if (controls_.empty() || sender() != controls_.back().item) return;
    // A text that can't be changed for a moment, while it is saved for example, has its cursor at the end.
    const bool isUsers = sender()->property("activeFocus").toBool() && !sender()->property("readOnly").toBool();
    if (isUsers) controls_.back().cursor = sender()->property(cursorPosition);
}

void KeyboardPlace::settle() {
    QQuickItem* const now = window_.activeFocusItem();
    if (isControl(now)) {
        if (now != given_) remember(*now);  // it may have moved since
        // Qt Quick leaves out the ring around a button that was busy and has the keyboard again.
        const bool showsReason = now->property(focusReason).isValid();
        if (showsReason && !UserHands::shared().isAtMouse()) now->setProperty(focusReason, Qt::TabFocusReason);
        return;
    }
    if (controls_.empty()) return;
    // It was given up on purpose, or can't be used for a moment and then has the keyboard again.
    const QQuickItem* const last = given_ ? given_ : controls_.back().item;
    if (last && last->window() && last->isVisible()) {
        const bool isLeft = last->isEnabled() && now && now->isAncestorOf(last);
        if (isLeft) {
            given_.clear();
            controls_.clear();
        }
        return;
    }
    // Whoever clicks would press something unseen with the next key.
    if (!QAccessible::isActive() && UserHands::shared().isAtMouse()) return;
    for (Control& gone : controls_ | std::views::reverse) {
        // A dialog that has opened has nothing to do with what is gone.
        if (now && now->isVisible() && !isBeside(now, gone)) continue;
        if (canBeUsed(gone.item) && !isDestructive(gone.item)) return give(*gone.item, gone);
        if (isOutForAMoment(gone.item)) {
            connect(gone.item, &QQuickItem::enabledChanged, &settling_, qOverload<>(&QTimer::start),
                    Qt::UniqueConnection);
            return;
        }
        if (QQuickItem* const next = successor(gone)) return give(*next, gone);
    }
}

/// A dialog and the page behind it have only the window in common.
bool KeyboardPlace::isBeside(const QQuickItem* item, const Control& control) const {
    if (item == window_.contentItem()) return true;
    for (; item && item != window_.contentItem(); item = item->parentItem()) {
        if (std::ranges::find(control.around, item, &Surroundings::item) != control.around.end()) return true;
    }
    return false;
}

QQuickItem* KeyboardPlace::successor(const Control& gone) const {
    for (const auto& [place, middleThen] : gone.around) {
        if (!canBeUsed(place) || place == window_.contentItem()) continue;
        std::vector<QQuickItem*> controls;
        collectControls(*place, controls);
        // The key that was meant for something else would remove, save or send what nobody has chosen.
        std::erase_if(controls, [&](QQuickItem* control) {
            return isDestructive(control) || (isMainAction(control) && nameOf(*control) != gone.name);
        });
        if (controls.empty()) continue;
        return *std::ranges::min_element(controls, {}, [&](QQuickItem* control) {
            const QPointF way = middle(*control, *place) - middleThen;
            return std::pair(nameOf(*control) != gone.name, way.manhattanLength());
        });
    }
    return nullptr;
}

void KeyboardPlace::give(QQuickItem& item, Control& gone) {
    given_ = &item;
    item.forceActiveFocus(Qt::TabFocusReason);
    if (gone.cursor.isValid() && nameOf(item) == gone.name) item.setProperty(cursorPosition, gone.cursor);
    gone.item.clear();
}
