#include "UI/Welcome/WelcomeTourWindowPolicy.h"

#include <algorithm>
#include <utility>

namespace {

qreal overlap(const QRectF& frame, const QRectF& screen) {
    const QRectF common = frame & screen;
    return common.width() * common.height();
}

/// Squared, from the middle of the frame
qreal distance(const QRectF& frame, const QRectF& screen) {
    const QPointF middle = frame.center();
    const qreal x = std::max({0.0, screen.left() - middle.x(), middle.x() - screen.right()});
    const qreal y = std::max({0.0, screen.top() - middle.y(), middle.y() - screen.bottom()});
    return x * x + y * y;
}

}  // namespace

QRectF WelcomeTourWindowPolicy::centeredFrame(const QRectF& visibleFrame, QSizeF fullSize, qreal margin) {
    const QRectF room = visibleFrame.adjusted(margin, margin, -margin, -margin);
    const qreal scale = std::min({1.0, room.width() / fullSize.width(), room.height() / fullSize.height()});
    QRectF frame({}, (fullSize * scale).expandedTo({1, 1}));
    frame.moveCenter(room.center());
    return frame;
}

QRectF WelcomeTourWindowPolicy::constrainedFrame(const QRectF& frame, std::vector<QRectF> visibleFrames, qreal margin) {
    std::erase_if(visibleFrames, [](const QRectF& screen) { return screen.isEmpty(); });
    if (visibleFrames.empty()) return frame;
    const QRectF screen = *std::ranges::min_element(visibleFrames, {}, [&](const QRectF& candidate) {
        return std::pair(-overlap(frame, candidate), distance(frame, candidate));
    });

    const qreal x = std::min(margin, std::max(0.0, (screen.width() - 1) / 2));
    const qreal y = std::min(margin, std::max(0.0, (screen.height() - 1) / 2));
    const QRectF room = screen.adjusted(x, y, -x, -y);
    const qreal scale =
        std::min({1.0, room.width() / std::max(frame.width(), 1.0), room.height() / std::max(frame.height(), 1.0)});
    const QSizeF size = (frame.size() * scale).expandedTo({1, 1});
    const auto place = [](qreal wanted, qreal first, qreal last) { return std::min(std::max(wanted, first), last); };
    return {QPointF(place(frame.left(), room.left(), room.right() - size.width()),
                    place(frame.top(), room.top(), room.bottom() - size.height())),
            size};
}
