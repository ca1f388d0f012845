#include "UI/Companion/MotionPlayback/ObjectOutline.h"

#include <algorithm>

namespace {

constexpr double leastSide = 44;

}  // namespace

QPainterPath ObjectOutline::path(const OrvelFrameSequence::Points& points, const QRectF& rect, bool isClosed) {
    QPolygonF polygon;
    for (const auto& point : points) {
        polygon += QPointF(rect.x() + point.x * rect.width(), rect.y() + point.y * rect.height());
    }
    QPainterPath path;
    path.setFillRule(Qt::WindingFill);
    path.addPolygon(polygon);
    if (isClosed && !polygon.isEmpty()) path.closeSubpath();
    return path;
}

bool ObjectOutline::contains(QPointF point, const OrvelFrameSequence::Points& polygon, const QRectF& rect) {
    if (polygon.empty()) return false;
    const QPainterPath outline = path(polygon, rect, true);
    if (outline.contains(point)) return true;
    const QRectF bounds = outline.boundingRect();
    const double reach = (leastSide - std::min(bounds.width(), bounds.height())) / 2;
    if (reach <= 0) return false;
    QPainterPathStroker stroker;
    stroker.setWidth(2 * reach);
    stroker.setCapStyle(Qt::RoundCap);
    stroker.setJoinStyle(Qt::RoundJoin);
    return stroker.createStroke(outline).contains(point);
}

QRectF ObjectOutline::frame(const OrvelFrameSequence::Points& polygon, const QRectF& rect) {
    if (polygon.empty()) return {};
    const QRectF bounds = path(polygon, rect, true).boundingRect();
    const double margin = std::max(0.0, (leastSide - std::min(bounds.width(), bounds.height())) / 2);
    return bounds.adjusted(-margin, -margin, margin, margin);
}
