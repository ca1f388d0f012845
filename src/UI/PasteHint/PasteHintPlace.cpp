#include "UI/PasteHint/PasteHintPlace.h"

#include <algorithm>
#include <array>

namespace {

constexpr int gap = 16;

QRect cardFor(const QRect& room) {
    constexpr QSize largest(470, 244);
    constexpr QSize margins(40, 40);
    return {{}, largest.boundedTo(room.size() - margins)};
}

QRect movedInto(QRect card, const QRect& room) {
    card.moveLeft(std::clamp(card.left(), room.left(), room.right() + 1 - card.width()));
    card.moveTop(std::clamp(card.top(), room.top(), room.bottom() + 1 - card.height()));
    return card;
}

}  // namespace

QRect pasteHintPlace(const std::optional<QRect>& field, const QRect& window, const QRect& room) {
    QRect card = cardFor(room);
    if (!field) {
        constexpr int titleBar = 48;
        card.moveCenter(window.center());
        card.moveTop(window.top() + titleBar);
        return movedInto(card, room);
    }
    card.moveCenter(field->center());
    std::array<QRect, 4> places;
    places.fill(card);
    places[0].moveBottom(field->top() - gap);
    places[1].moveTop(field->bottom() + gap);
    places[2].moveRight(field->left() - gap);
    places[3].moveLeft(field->right() + gap);
    for (const QRect& place : places) {
        const QRect inside = movedInto(place, room);
        if (!inside.intersects(*field)) return inside;
    }
    return movedInto(places[0], room);
}

QRect pasteHintBesideBrowser(const QRect& window, const QRect& room) {
    QRect corner = cardFor(room);
    corner.moveBottomRight(window.bottomRight() - QPoint(gap, gap));
    corner = movedInto(corner, room);
    for (const int left : {window.right() + 1 + gap, window.left() - gap - corner.width()}) {
        const QRect beside(QPoint(left, corner.top()), corner.size());
        if (room.contains(beside)) return beside;
    }
    return corner;
}
