#include "Capture/Markers/FocusMarkers.h"

#include "Capture/EvidenceGap.h"
#include "Core/Models/Session/SemanticAction.h"

#include <QScopeGuard>

namespace {

JSONValue::Array pointsPayload(const FocusGesture& gesture) {
    const QRectF& display = gesture.displayBounds;
    JSONValue::Array points;
    for (const QPointF& point : gesture.points) {
        points.emplace_back(JSONValue::Object{
            {QStringLiteral("x"), point.x()},
            {QStringLiteral("y"), point.y()},
            {QStringLiteral("normalizedX"), (point.x() - display.x()) / std::max(1.0, display.width())},
            {QStringLiteral("normalizedY"), (point.y() - display.y()) / std::max(1.0, display.height())},
        });
    }
    return points;
}

qint64 durationMs(const FocusGesture& gesture) {
    if (gesture.endedAtNanoseconds < gesture.startedAtNanoseconds) return 0;
    return static_cast<qint64>((gesture.endedAtNanoseconds - gesture.startedAtNanoseconds) / 1'000'000);
}

JSONValue::Object markerPayload(int markerNumber, const FocusGesture& gesture, const FocusCaptureOrigin& origin,
                                const FocusCaptureAssets& screen, const AccessibilityCaptureOutcome& element) {
    return {
        {SemanticAction::markerNumber, markerNumber},
        {QStringLiteral("displayID"), gesture.displayID},
        {QStringLiteral("points"), pointsPayload(gesture)},
        {QStringLiteral("originalImage"), screen.originalRelativePath},
        {QStringLiteral("annotatedImage"), screen.annotatedRelativePath},
        {QStringLiteral("cropImage"), screen.cropRelativePath},
        {QStringLiteral("screenCapturedAtMs"), screen.screenCapturedAtMs},
        {QStringLiteral("screenFreshness"), rawValue(screen.freshness)},
        {QStringLiteral("freshCaptureSucceeded"), screen.freshness == ScreenObservationFreshness::fresh},
        {QStringLiteral("screenCaptureError"), screen.screenEvidenceGapDetail()},
        {QStringLiteral("originProcessIdentifier"), origin.processIdentifier},
        {QStringLiteral("originBundleIdentifier"), origin.bundleIdentifier},
        {QStringLiteral("accessibilityStatus"), rawValue(element.status)},
        {QStringLiteral("accessibilityError"), element.detail},
        {SemanticAction::elementRole, element.role},
        {SemanticAction::elementName, element.name},
        {SemanticAction::elementWindow, element.window},
        {SemanticAction::elementApplication, element.application},
    };
}

}  // namespace

FocusMarkers::FocusMarkers(CaptureSessionContext context, const SessionEquipment& equipment, SessionFailures& failures)
    : context_(std::move(context)),
      equipment_(equipment),
      failures_(failures),
      queue_([this](Marker marker) { return handle(std::move(marker)); },
             [this](const std::exception_ptr& error) {
                 failures_.recordFinalizationIssue({CaptureChannel::focus, messageOf(error)});
             }) {
    connect(this, &FocusMarkers::gestureAdmitted, this, &FocusMarkers::enqueue, Qt::QueuedConnection);
    connect(
        this, &FocusMarkers::gestureProgressed, this,
        [this](const std::optional<FocusGesture>& gesture) { equipment_.overlay->trace(gesture); },
        Qt::QueuedConnection);
    connect(this, &FocusMarkers::tapFailed, &failures, &SessionFailures::handleCoreFailure, Qt::QueuedConnection);
}

void FocusMarkers::start() {
    equipment_.overlay->rebuildPanels();
    equipment_.focusTap->start(
        [this](const FocusGesture& gesture) {
            if (ingress_.tryEnter()) Q_EMIT gestureAdmitted(gesture);
        },
        [this](const std::optional<FocusGesture>& gesture) { Q_EMIT gestureProgressed(gesture); },
        [this](const CaptureFailure& failure) { Q_EMIT tapFailed(failure); });
}

void FocusMarkers::close() {
    equipment_.focusTap->stop();
    ingress_.close();
    equipment_.overlay->stop();
}

Async<> FocusMarkers::finished() {
    co_await ingress_.waitUntilDrained();
    co_await queue_.finished();
}

void FocusMarkers::enqueue(const FocusGesture& gesture) {
    const auto admitted = qScopeGuard([this] { ingress_.endIngress(); });
    if (!gesture.originProcessIdentifier) {
        const EvidenceGap gap{
            .channel = CaptureChannel::focus,
            .reason = QStringLiteral("focus-origin-application-unavailable"),
            .startMs = context_.clock->offsetMilliseconds(gesture.startedAtNanoseconds),
        };
        recordEvidenceGap(*context_.recorder, gap);
        return;
    }
    queue_.add({gesture,
                {.processIdentifier = *gesture.originProcessIdentifier,
                 .bundleIdentifier = gesture.originBundleIdentifier,
                 .contextRef = contextOf(gesture)}});
}

std::optional<QString> FocusMarkers::contextOf(const FocusGesture& gesture) const {
    const ContextCollector& context = *equipment_.context;
    const auto snapshot = gesture.originWindowID ? context.latestSnapshotOf(gesture.originWindowID)
                                                 : context.latestSnapshot(gesture.originProcessIdentifier.value_or(0));
    return snapshot ? std::optional(snapshot->id) : std::nullopt;
}

Async<> FocusMarkers::handle(Marker marker) {
    marker.eventID = QUuid::createUuid();
    marker.offsetMs = startOffsetMs(marker.gesture);
    marker.number = ++markerNumber_;
    auto& [gesture, origin, eventID, offsetMs, number] = marker;
    equipment_.overlay->flash(gesture, number);

    auto pictures = equipment_.screen->captureFocusAssets(gesture, number, origin.processIdentifier, eventID);
    const FocusCaptureAssets screen = screenEvidence(co_await std::move(pictures).result(), number);
    if (!origin.contextRef && gesture.originWindowID) {  // the user had only just come to this window
        co_await equipment_.context->lookAt(gesture.originWindowID);
        origin.contextRef = contextOf(gesture);
    }
    const AccessibilityCaptureOutcome element =
        co_await equipment_.accessibility->capture({gesture.target(), gesture.surrounded()}, context_, eventID, origin);
    record(marker, screen, element);
    recordGaps(marker, screen, element);
}

void FocusMarkers::record(const Marker& marker, const FocusCaptureAssets& screen,
                          const AccessibilityCaptureOutcome& element) const {
    const auto& [gesture, origin, eventID, offsetMs, number] = marker;
    std::vector<QString> assetRefs = screen.assetRefs;
    if (element.asset) assetRefs.push_back(element.asset->id);
    context_.recorder->record({
        .eventID = eventID,
        .type = gesture.kind == FocusGestureKind::region ? SessionEvent::regionType : SessionEvent::pointType,
        .source = CaptureChannel::focus,
        .occurredAtMs = offsetMs,
        .durationMs = durationMs(gesture),
        .contextRef = origin.contextRef,
        .assetRefs = std::move(assetRefs),
        .payload = markerPayload(number, gesture, origin, screen, element),
    });
}

/// What of the marker's evidence is missing, and why.
void FocusMarkers::recordGaps(const Marker& marker, const FocusCaptureAssets& screen,
                              const AccessibilityCaptureOutcome& element) const {
    EvidenceGap gap{
        .startMs = marker.offsetMs,
        .durationMs = durationMs(marker.gesture),
        .contextRef = marker.origin.contextRef,
        .affectedEvents = {marker.eventID},
    };
    if (const auto detail = screen.screenEvidenceGapDetail()) {
        gap.channel = CaptureChannel::screen;
        gap.reason = QStringLiteral("focus-screen-evidence-unavailable");
        gap.detail = JSONValue(*detail);
        recordEvidenceGap(*context_.recorder, gap);
    }
    if (element.status != AccessibilityReadStatus::ok) {
        gap.channel = CaptureChannel::accessibility;
        gap.reason = rawValue(element.status);
        gap.detail = JSONValue(element.detail);
        recordEvidenceGap(*context_.recorder, gap);
    }
}

/// A gesture that began before the recording counts from now.
qint64 FocusMarkers::startOffsetMs(const FocusGesture& gesture) const {
    const SessionClock& clock = *context_.clock;
    const bool isEarlier = gesture.startedAtNanoseconds < context_.descriptor.monotonicOriginNanoseconds;
    return isEarlier ? clock.offsetMilliseconds() : clock.offsetMilliseconds(gesture.startedAtNanoseconds);
}

/// The pictures, or the reason why there are none: a marker is never dropped for want of them.
FocusCaptureAssets FocusMarkers::screenEvidence(AsyncResult<FocusCaptureAssets> result, int markerNumber) {
    QString reason;
    try {
        return result.take();
    } catch (const FocusCaptureError&) {
        reason = QStringLiteral("focus-origin-application-changed-during-screen-capture");
    } catch (...) {
        const QString message = messageOf(std::current_exception());
        failures_.add(QStringLiteral("Unable to materialize marker %1: ").arg(markerNumber) + message);
        reason = QStringLiteral("focus-screen-capture-failed:") + message;
    }
    return {.freshness = ScreenObservationFreshness::unavailable, .errorMessage = reason};
}
