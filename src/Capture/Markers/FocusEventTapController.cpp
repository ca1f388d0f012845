#include "Capture/Markers/FocusEventTapController.h"

#include "Capture/Privacy/CapturePrivacyPolicy.h"
#include "Core/Text/AppText.h"

#include <QLineF>

#include <algorithm>

namespace {

quint64 nanoseconds(std::chrono::nanoseconds time) { return static_cast<quint64>(time.count()); }

double distance(QPointF a, QPointF b) { return QLineF(a, b).length(); }

/// Whether the user still means to mark something.
bool holdsOn(const ObservedInputEvent& event) {
    return event.modifiers.testFlag(Qt::ControlModifier) && !CapturePrivacyPolicy::isExcluded(event);
}

}  // namespace

void FocusEventTapController::start(GestureHandler gestureHandler, ProgressHandler progressHandler,
                                    FailureHandler failureHandler) {
    stop();
    gestureHandler_ = std::move(gestureHandler);
    progressHandler_ = std::move(progressHandler);
    try {
        tap_->intercept([this](const ObservedInputEvent& event) { return handle(event); },
                        [failureHandler = std::move(failureHandler)] {
                            failureHandler({CaptureChannel::focus,
                                            AppText::bilingual(u"与显示器的连接已中断，无法再标记重点。",
                                                               u"The connection to the display was lost. Markers can't "
                                                               u"be recorded any more.")});
                        });
    } catch (const Error&) {
        throw Error(AppText::bilingual(
            u"另一个程序占用了 Ctrl＋右键点击，而录制时要用它标记重点。请退出那个程序或更改它的设置，再试一次。",
            u"Another program has taken Ctrl + right-click, which marks things while you record. End that program or "
            u"change its settings, then try again."));
    }
}

void FocusEventTapController::stop() {
    tap_->stopIntercepting();
    gestureHandler_ = nullptr;
    progressHandler_ = nullptr;
    gesture_.reset();
}

FocusGestureKind FocusEventTapController::classify(const std::vector<QPointF>& points, double movementThreshold) {
    const bool isRegion = std::ranges::any_of(
        points, [&](const QPointF& point) { return distance(points.front(), point) >= movementThreshold; });
    return isRegion ? FocusGestureKind::region : FocusGestureKind::point;
}

bool FocusEventTapController::handle(const ObservedInputEvent& event) {
    switch (event.kind) {
        case ObservedInputKind::pointerDown:
            return begin(event);
        case ObservedInputKind::pointerDragged:
            extend(event);
            break;
        case ObservedInputKind::pointerUp:
            finish(event);
            break;
        case ObservedInputKind::keyDown:
            giveUp();
            break;  // Escape
        case ObservedInputKind::windowMoved:
        case ObservedInputKind::scroll:
        case ObservedInputKind::wordsOffered:
        case ObservedInputKind::wordsGone:
            break;
    }
    return true;
}

bool FocusEventTapController::begin(const ObservedInputEvent& press) {
    gesture_.reset();
    const auto display = holdsOn(press) ? displayContaining_(press.location) : std::nullopt;
    if (!display) return false;
    gesture_ = FocusGesture{
        .id = QUuid::createUuid(),
        .displayID = display->id,
        .displayBounds = display->bounds,
        .points = {press.location},
        .startedAtNanoseconds = nanoseconds(press.time),
    };
    if (press.frontmost) {
        gesture_->originProcessIdentifier = press.frontmost->processIdentifier;
        gesture_->originBundleIdentifier = press.frontmost->bundleIdentifier;
        gesture_->originWindowID = press.frontmostWindowID;
    }
    return true;
}

void FocusEventTapController::extend(const ObservedInputEvent& drag) {
    if (!holdsOn(drag)) giveUp();
    constexpr double leastStep = 2;
    if (gesture_ && distance(gesture_->points.back(), drag.location) >= leastStep) {
        gesture_->points.emplace_back(drag.location);
        progressHandler_(gesture_);
    }
}

void FocusEventTapController::giveUp() {
    gesture_.reset();
    progressHandler_(std::nullopt);
}

void FocusEventTapController::finish(const ObservedInputEvent& release) {
    auto gesture = std::exchange(gesture_, std::nullopt);
    progressHandler_(std::nullopt);
    if (!gesture || !holdsOn(release)) return;
    gesture->points.emplace_back(release.location);
    constexpr double leastRegion = 8;
    gesture->kind = classify(gesture->points, leastRegion);
    gesture->endedAtNanoseconds = nanoseconds(release.time);
    gestureHandler_(std::move(*gesture));
}
