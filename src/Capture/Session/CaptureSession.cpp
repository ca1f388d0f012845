#include "Capture/Session/CaptureSession.h"

#include <QTimeZone>

namespace {

CaptureSessionContext newContext(const SessionFolder& folder, const Clock& clock, const QString& localeIdentifier) {
    const SessionDescriptor descriptor{
        .id = folder.sessionID(),
        .startedAt = clock.now(),
        .localeIdentifier = localeIdentifier,
        .timeZoneIdentifier = QString::fromUtf8(QTimeZone::systemTimeZoneId()),
        .monotonicOriginNanoseconds = static_cast<quint64>(clock.monotonic().count()),
    };
    const auto sessionClock = std::make_shared<SessionClock>(descriptor, clock);
    return {descriptor, folder.path(), sessionClock, std::make_shared<SessionEventRecorder>(sessionClock)};
}

}  // namespace

CaptureSession::CaptureSession(Clock& clock, const QString& captureRoot, const QString& localeIdentifier,
                               const CaptureSessionState& state, const EquipmentMaker& makeEquipment,
                               std::function<void(float)> levelHandler)
    : folder(captureRoot),
      context(newContext(folder, clock, localeIdentifier)),
      failures(context, state),
      equipment(makeEquipment({
          .coreFailure = [this](const CaptureFailure& failure) { failures.handleCoreFailure(failure); },
          .optionalFailure = [this](const CaptureFailure& failure) { failures.handleOptionalFailure(failure); },
          .level = std::move(levelHandler),
      })),
      markers(context, equipment, failures),
      time(clock, context) {}

void CaptureSession::closeIntake() {
    equipment.audio->seal();
    equipment.interaction->seal();
    markers.close();
    equipment.questionTime->endSoon();
}
