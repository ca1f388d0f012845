#include "UI/Companion/MotionPlayback/ObjectGlow.h"

#include <QPainter>

void ObjectGlow::show(const QPainterPath& line, const QColor& color) {
    if (line == line_ && color == color_) return;
    line_ = line;
    color_ = color;
    setVisible(!line.isEmpty());
    update();
}

void ObjectGlow::paint(QPainter* painter) {
    // Lines on top of each other, the widest the faintest, look like a blurred one.
    constexpr double blur = 2.5;
    constexpr int layers = 4;
    QColor light = color_;
    light.setAlphaF(color_.alphaF() * 0.4F / layers);
    for (int layer = layers; layer > 0; --layer) {
        const double width = 1 + 2 * blur * layer / layers;
        painter->strokePath(line_, QPen(light, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }
    painter->strokePath(line_, QPen(color_, 1));
}
