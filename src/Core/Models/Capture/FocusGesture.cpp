#include "Core/Models/Capture/FocusGesture.h"

#include <QLineF>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using Points = std::vector<QPointF>;

double distance(const QPointF& a, const QPointF& b) { return QLineF(a, b).length(); }

QRectF extent(const Points& points) {
    const auto [left, right] = std::ranges::minmax(points, {}, &QPointF::x);
    const auto [top, bottom] = std::ranges::minmax(points, {}, &QPointF::y);
    return {QPointF(left.x(), top.y()), QPointF(right.x(), bottom.y())};
}

/// Hands leave a gap in a circle, or draw it further than once around.
bool goesAround(const Points& points, const QPointF& place) {
    double angle = 0;
    for (std::size_t index = 1; index < points.size(); ++index) {
        const QPointF from = points[index - 1] - place;
        const QPointF to = points[index] - place;
        angle += std::atan2(from.x() * to.y() - from.y() * to.x(), QPointF::dotProduct(from, to));
    }
    return std::abs(angle) > 1.25 * std::numbers::pi;
}

/// At its tip an arrow turns back for a short way, which is its head.
std::optional<QPointF> arrowTip(const Points& points) {
    const auto farthestFrom = [&](Points::const_iterator origin) {
        return std::ranges::max_element(origin, points.end(), {},
                                        [&](const QPointF& point) { return distance(*origin, point); });
    };
    const auto tip = farthestFrom(points.begin());
    const auto headEnd = farthestFrom(tip);
    const double shaft = distance(points.front(), *tip);
    const double head = distance(*tip, *headEnd);
    if (head < std::max(8.0, shaft / 20) || head > shaft / 2) return std::nullopt;
    const auto before = std::find_if(std::make_reverse_iterator(tip), points.rend(),
                                     [&](const QPointF& point) { return distance(*tip, point) >= head; });
    const bool turnsBack = QPointF::dotProduct(*tip - *before, *headEnd - *tip) < 0;
    return turnsBack ? std::optional(*tip) : std::nullopt;
}

/// The line as a row of dots, however fast the pointer moved.
Points dots(const Points& points) {
    Points dots{points.front()};
    for (std::size_t index = 1; index < points.size(); ++index) {
        const QPointF& from = points[index - 1];
        const QPointF way = points[index] - from;
        const double count = std::ceil(distance({}, way) / 4);
        for (double dot = 1; dot <= count; ++dot) dots.push_back(from + way * (dot / count));
    }
    return dots;
}

/// With as many points on one side of it as on the other, from left to right and from top to bottom.
QPointF median(Points points) {
    const auto half = points.begin() + std::ssize(points) / 2;
    std::ranges::nth_element(points, half, {}, &QPointF::x);
    const double x = half->x();
    std::ranges::nth_element(points, half, {}, &QPointF::y);
    return {x, half->y()};
}

}  // namespace

QPointF FocusGesture::target() const {
    if (points.empty()) return {};
    if (kind == FocusGestureKind::point) return points.front();
    if (const QRectF area = surrounded(); !area.isEmpty()) return area.center();
    if (const auto tip = arrowTip(points)) return *tip;
    return median(dots(points));
}

QRectF FocusGesture::surrounded() const {
    if (points.empty() || kind == FocusGestureKind::point) return {};
    const QRectF area = extent(points);
    return goesAround(points, area.center()) ? area : QRectF();
}

std::optional<QString> FocusCaptureAssets::screenEvidenceGapDetail() const {
    if (freshness == ScreenObservationFreshness::fresh) return std::nullopt;
    return errorMessage.value_or(QStringLiteral("No fresh screen frame was captured for the focus gesture."));
}

FocusCaptureError::FocusCaptureError()
    : Error(QStringLiteral("The frontmost application changed before the focus evidence could be captured.")) {}
