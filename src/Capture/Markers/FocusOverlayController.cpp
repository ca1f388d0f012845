#include "Capture/Markers/FocusOverlayController.h"

#include "Capture/Markers/FocusImage.h"

#include <algorithm>

namespace {

/// The four sides of the frame. One window around the whole display would be costly to leave out of each screenshot.
std::array<QRect, 4> frameAround(const QRect& display) {
    constexpr int width = 3;
    const QRect inside = display.adjusted(width, width, -width, -width);
    return {QRect(display.left(), display.top(), display.width(), width),
            QRect(display.left(), inside.bottom() + 1, display.width(), width),
            QRect(display.left(), inside.top(), width, inside.height()),
            QRect(inside.right() + 1, inside.top(), width, inside.height())};
}

}  // namespace

FocusOverlayController::FocusOverlayController(Clock& clock) : clock_(clock) {
    connect(&displays_, &Displays::changed, this, [this] {
        if (isShown_) rebuildPanels();
    });
}

void FocusOverlayController::rebuildPanels() {
    stop();
    isShown_ = true;
    panels_ = displays_.all();
    QColor color = FocusImage::markColor;
    color.setAlphaF(0.32F);
    for (const DesktopDisplay& display : panels_) {
        for (const QRect& side : frameAround(display.bounds)) {
            QImage picture(side.size(), QImage::Format_ARGB32_Premultiplied);
            picture.fill(color);
            pictures_.show(picture, side.topLeft());
        }
    }
}

void FocusOverlayController::trace(const std::optional<FocusGesture>& gesture) {
    traced_ = gesture;
    if (!tracing_.isBusy()) tracing_.start(drawTrace());
}

/// The pointer tells more places than anybody sees.
Async<> FocusOverlayController::drawTrace() {
    while (traced_) {
        const FocusGesture gesture = *traced_;
        const auto last = std::exchange(trace_, show({gesture, {}}));
        for (const OverlayPictures::ID picture : last) pictures_.remove(picture);
        co_await clock_.sleep(std::chrono::milliseconds(30));
        if (traced_ == gesture) co_return;
    }
    for (const OverlayPictures::ID picture : std::exchange(trace_, {})) pictures_.remove(picture);
}

void FocusOverlayController::flash(const FocusGesture& gesture, int markerNumber) {
    removals_.start(removeLater(show({gesture, markerNumber})));
}

std::vector<OverlayPictures::ID> FocusOverlayController::show(const FocusOverlayMarker& marker) {
    std::vector<OverlayPictures::ID> shown;
    if (marker.gesture.points.empty()) return shown;
    for (const DesktopDisplay& display : displaysOf(marker.gesture)) {
        const QRect part = marker.area() & display.bounds;
        if (!part.isEmpty()) shown.push_back(pictures_.show(marker.draw(part), part.topLeft()));
    }
    return shown;
}

void FocusOverlayController::stop() {
    tracing_.endAll();
    traced_.reset();
    trace_.clear();
    removals_.endAll();
    pictures_.removeAll();
    panels_.clear();
    isShown_ = false;
}

Async<> FocusOverlayController::removeLater(std::vector<OverlayPictures::ID> marker) {
    constexpr std::chrono::seconds markerTime(2);
    co_await clock_.sleep(markerTime);
    for (const OverlayPictures::ID picture : marker) pictures_.remove(picture);
}

/// Those that it touches; else the one where it began.
std::vector<DesktopDisplay> FocusOverlayController::displaysOf(const FocusGesture& gesture) const {
    std::vector<DesktopDisplay> result;
    std::ranges::copy_if(panels_, std::back_inserter(result), [&](const DesktopDisplay& display) {
        const QRectF reachable = QRectF(display.bounds).adjusted(-1, -1, 1, 1);
        return std::ranges::any_of(gesture.points, [&](const QPointF& point) { return reachable.contains(point); });
    });
    if (!result.empty()) return result;
    std::ranges::copy_if(panels_, std::back_inserter(result),
                         [&](const DesktopDisplay& display) { return display.id == gesture.displayID; });
    return result;
}
