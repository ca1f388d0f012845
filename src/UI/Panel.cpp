#include "UI/Panel.h"

#include <QPainterPath>

Panel::Panel() : floating_(*this) {
    setColor(Qt::transparent);
    connect(&floating_, &FloatingWindow::blendsChanged, this, &Panel::blendsChanged);
    connect(this, &QWindow::widthChanged, this, &Panel::outlineCard);
    connect(this, &QWindow::heightChanged, this, &Panel::outlineCard);
}

void Panel::setCardRadius(qreal radius) {
    cardRadius_ = radius;
    outlineCard();
}

void Panel::outlineCard() {
    if (!cardRadius_) return;
    QPainterPath card;
    card.addRoundedRect(QRectF({}, size()), *cardRadius_, *cardRadius_);
    setOutline(QRegion(card.toFillPolygon().toPolygon()));
}
