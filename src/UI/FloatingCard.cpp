#include "UI/FloatingCard.h"

#include <QPainter>

FloatingCard::FloatingCard() {
    connect(this, &FloatingCard::changed, this, [this] { update(); });
}

void FloatingCard::paint(QPainter* painter) {
    constexpr int layers = 16;
    const QRectF card = boundingRect().adjusted(spread_, spread_, -spread_, -spread_);
    painter->setPen(Qt::NoPen);
    painter->setBrush(QColor::fromRgbF(0, 0, 0, float(strength_ / layers)));
    for (int layer = 1; layer <= layers; ++layer) {
        const qreal reach = spread_ * (qreal(layer) / layers - 1.0 / 3);
        const qreal radius = radius_ + std::max(reach, 0.0);
        painter->drawRoundedRect(card.adjusted(-reach, -reach, reach, reach).translated(0, drop_), radius, radius);
    }
    painter->setBrush(color_);
    painter->drawRoundedRect(card, radius_, radius_);
}
