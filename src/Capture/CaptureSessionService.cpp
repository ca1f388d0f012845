#include "Capture/CaptureSessionService.h"

#include "Capture/Session/SessionResult.h"
#include "Capture/Session/SessionStart.h"
#include "Core/Async/AsyncDeadline.h"
#include "Core/Async/NextSignal.h"
#include "Core/Models/Capture/CaptureSessionError.h"

CaptureSessionService::CaptureSessionService(Clock& clock, QString captureRootDirectory,
                                             CapturePermissionService& permissionService, EquipmentMaker makeEquipment)
    : clock_(clock),
      captureRootDirectory_(std::move(captureRootDirectory)),
      permissionService_(permissionService),
      makeEquipment_(std::move(makeEquipment)) {}

Async<> CaptureSessionService::start(QString localeIdentifier) {
    if (state_.phase != CaptureSessionState::idle && state_.phase != CaptureSessionState::failed) {
        throw CaptureSessionError::sessionAlreadyRunning();
    }
    setState({.phase = CaptureSessionState::preparing});
    lastErrorMessage_ = std::nullopt;
    lastCompletedSession_ = std::nullopt;
    setElapsedMilliseconds(0);
    co_await work_.run(prepare(std::move(localeIdentifier)));
}

Async<> CaptureSessionService::prepare(QString localeIdentifier) {
    AsyncResult<void> result = co_await startSession(std::move(localeIdentifier)).result();
    if (const auto error = result.error()) {
        // Nothing had begun, or the user has stopped it: then there is no failure to show.
        const bool isFailure = session_ && state_.phase == CaptureSessionState::preparing;
        endSession(isFailure ? std::optional(messageOf(error)) : std::nullopt);
    }
    result.take();
}

Async<> CaptureSessionService::startSession(QString localeIdentifier) {
    setPermissionSnapshot(co_await permissionService_.snapshot(localeIdentifier));
    if (state_.phase != CaptureSessionState::preparing) throw CaptureSessionError::sessionStartCancelled();
    if (!permissionSnapshot_.screenRecording || !permissionSnapshot_.microphone || !permissionSnapshot_.accessibility) {
        throw CaptureSessionError::corePermissionsMissing();
    }
    openSession(localeIdentifier);
    SessionStart beginning(*session_, state_);
    co_await beginning.run();

    session_->folder.keep();
    session_->markers.open();
    session_->time.start();
    setState({.phase = CaptureSessionState::recording});
}

void CaptureSessionService::openSession(const QString& localeIdentifier) {
    session_ = std::make_unique<CaptureSession>(clock_, captureRootDirectory_, localeIdentifier, state_, makeEquipment_,
                                                [this](float level) { setMicrophoneLevel(level); });
    const SessionFailures& failures = session_->failures;
    const RecordingTime& time = session_->time;
    connect(&failures, &SessionFailures::reported, this,
            [this](const QString& message) { lastErrorMessage_ = message; });
    connect(&failures, &SessionFailures::coreFailed, this,
            [this] { work_.start(stop(CaptureStopReason::coreCollectorFailure)); });
    connect(&time, &RecordingTime::elapsed, this, &CaptureSessionService::setElapsedMilliseconds);
    connect(&time, &RecordingTime::limitReached, this, [this] { work_.start(stop(CaptureStopReason::durationLimit)); });
}

std::optional<CaptureSessionResult> CaptureSessionService::interruptedSession() const {
    if (state_.phase != CaptureSessionState::recording) return std::nullopt;
    return interruptedRecording(*session_);
}

Async<> CaptureSessionService::stop(CaptureStopReason reason) {
    if (state_.phase == CaptureSessionState::recording) {
        setState({.phase = CaptureSessionState::finalizing});
        const SessionStop ending(*session_, reason);
        setElapsedMilliseconds(ending.offsetMs());
        co_await work_.run(finish(ending));
    } else if (state_.phase == CaptureSessionState::preparing) {
        setState({.phase = CaptureSessionState::finalizing});
        if (session_) session_->closeIntake();
        // The start notices by itself, and its end changes the state.
        auto outcome =
            co_await AsyncDeadline::run(clock_, 5000, nextSignal(*this, &CaptureSessionService::stateChanged));
        if (outcome.isTimedOut()) {
            lastErrorMessage_ = QStringLiteral("Capture startup cancellation is still draining in the background.");
        }
    } else if (state_.phase == CaptureSessionState::finalizing) {
        // Whoever stops it as well, such as the application before it quits, gets the same result.
        co_await nextSignal(*this, &CaptureSessionService::stateChanged);
    }
}

Async<> CaptureSessionService::finish(SessionStop ending) {
    AsyncResult<CaptureSessionResult> result = co_await ending.run().result();
    std::optional<QString> failure;
    if (const auto error = result.error()) {
        failure = messageOf(error);
    } else {
        CaptureSessionResult recording = result.take();
        if (!recording.failureReasons.empty()) failure = recording.failureReasons.back();
        lastCompletedSession_ = std::move(recording);
    }
    endSession(failure);
}

/// The last step of everything that began with a start. Observers find all the rest in place when the state changes.
void CaptureSessionService::endSession(const std::optional<QString>& failure) {
    session_.reset();
    setMicrophoneLevel(0);
    if (failure) {
        lastErrorMessage_ = failure;
        setState({CaptureSessionState::failed, *failure});
    } else {
        setState({.phase = CaptureSessionState::idle});
    }
}

template <typename T>
void CaptureSessionService::change(T& member, const T& value, void (CaptureSessionService::*changed)()) {
    if (member == value) return;
    member = value;
    Q_EMIT(this->*changed)();
}

void CaptureSessionService::setState(const CaptureSessionState& state) {
    change(state_, state, &CaptureSessionService::stateChanged);
}

void CaptureSessionService::setElapsedMilliseconds(qint64 milliseconds) {
    change(elapsedMilliseconds_, milliseconds, &CaptureSessionService::elapsedMillisecondsChanged);
}

void CaptureSessionService::setMicrophoneLevel(float level) {
    change(microphoneLevel_, level, &CaptureSessionService::microphoneLevelChanged);
}

void CaptureSessionService::setPermissionSnapshot(const PermissionSnapshot& snapshot) {
    change(permissionSnapshot_, snapshot, &CaptureSessionService::permissionSnapshotChanged);
}
