#include "Style/RepeatedClick.h"

#include <QGuiApplication>
#include <QQuickItem>
#include <QQuickWindow>
#include <QStyleHints>

#include <algorithm>
#include <ranges>

namespace {

/// Texts take clicks for the sake of links. Around a menu lies something that closes it, but the click was aimed at
/// what is seen there.
bool isSeenThrough(const QQuickItem& item) { return item.inherits("QQuickText") || item.inherits("QQuickOverlay"); }

/// What answers to the button there: the foremost item that takes it, or the button of which it is a part. A MouseArea
/// has an `enabled` of its own.
QQuickItem* itemAt(QQuickItem& item, QPointF place, Qt::MouseButton button) {
    if (!item.isVisible() || !item.isEnabled()) return nullptr;
    const bool isInside = item.contains(item.mapFromScene(place));
    if (item.clip() && !isInside) return nullptr;
    QList<QQuickItem*> children = item.childItems();
    std::ranges::stable_sort(children, {}, &QQuickItem::z);
    for (QQuickItem* const child : children | std::views::reverse) {
        QQuickItem* const found = itemAt(*child, place, button);
        if (found) return item.inherits("QQuickAbstractButton") ? &item : found;
    }
    const bool isTaken = item.acceptedMouseButtons().testFlag(button) && item.property("enabled").toBool();
    return isInside && isTaken && !isSeenThrough(item) ? &item : nullptr;
}

QObject* hitBy(QObject& window, const QMouseEvent& event) {
    const auto* const shown = qobject_cast<QQuickWindow*>(&window);
    QObject* const item = shown ? itemAt(*shown->contentItem(), event.scenePosition(), event.button()) : nullptr;
    return item ? item : &window;
}

bool takesEachClick(const QObject& hit) {
    const QVariant answer = hit.property("takesEachClick");
    return answer.isValid() ? answer.toBool() : !hit.inherits("QQuickAbstractButton");
}

}  // namespace

void RepeatedClick::press(QObject& window, const QMouseEvent& event) {
    QObject* const hit = hitBy(window, event);
    isDropped_ = isRepeated(event) && (hit != hit_ || !takesEachClick(*hit));
    if (!isDropped_) hit_ = hit;
    place_ = event.globalPosition();
    time_ = event.timestamp();
    button_ = event.button();
}

void RepeatedClick::move(const QMouseEvent& event) {
    if (!isThere(event)) button_ = Qt::NoButton;
}

bool RepeatedClick::isRepeated(const QMouseEvent& event) const {
    const auto limit = quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    return event.button() == button_ && event.timestamp() - time_ < limit && isThere(event);
}

bool RepeatedClick::isThere(const QMouseEvent& event) const {
    const QPointF way = event.globalPosition() - place_;
    return std::max(std::abs(way.x()), std::abs(way.y())) <= QGuiApplication::styleHints()->mouseDoubleClickDistance();
}
