#include "UI/Panel.h"

#include "Core/Text/AppText.h"

#include <QPainterPath>

Panel::Panel() : floating_(*this) {
    setColor(Qt::transparent);
    setTitle(AppText::bilingual(u"岚序", u"Pemble"));  // only screen readers tell it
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
