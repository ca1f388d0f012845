#include "Capture/Transcription/SessionTranscription.h"

#include "Capture/Transcription/AppleFileTranscriptionEngine.h"
#include "Capture/Transcription/AppleTranscriptionQualityPolicy.h"
#include "Capture/Transcription/BundledSpeechAssetError.h"
#include "Capture/Transcription/SealedAudioFileReader.h"
#include "Capture/Transcription/TranscriptEvents.h"
#include "Core/Async/Background.h"
#include "Core/Files/FileStatus.h"
#include "Core/Files/Paths.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Uuid.h"

#include <algorithm>

namespace {

bool hasEvent(const CaptureSessionResult& session, QStringView type) {
    return std::ranges::any_of(session.events, [type](const SessionEvent& event) { return event.type == type; });
}

bool lacksTranscript(const CaptureSessionResult& session) {
    return hasEvent(session, u"transcription.file.pending") || hasEvent(session, u"transcription.file.partial");
}

bool isSystemRecogniser(const QString& engineIdentifier) { return engineIdentifier.startsWith(u"apple."); }

/// Whether much of what the system's recogniser has understood is uncertain.
bool mayBeMisheard(std::vector<TranscriptSegment> segments) {
    std::erase_if(segments, [](const TranscriptSegment& segment) { return !isSystemRecogniser(segment.engine); });
    return AppleTranscriptionQualityPolicy::needsFallback(segments);
}

/// What an engine has done before it was interrupted.
std::optional<FileTranscriptionCheckpoint> savedWork(const FileTranscriptionCoordinator::Task& task,
                                                     const StopCheck& check) {
    const FileTranscriptionRequest& request = task.request;
    auto checkpoint = FileTranscriptionCheckpoint::load(request.checkpointPath);
    if (!checkpoint) return std::nullopt;
    const qint64 durationMs = SealedAudioFileReader(request.audioPath).durationMs();
    checkpoint->validate(
        FileTranscriptionCheckpoint::begin(request, task.modelSHA256, task.configuration, durationMs, check));
    return checkpoint;
}

/// What the system's recogniser has understood in the windows that `known` lacks.
std::optional<FileTranscriptionOutcome> savedBySystem(const FileTranscriptionRequest& request,
                                                      const std::optional<FileTranscriptionCheckpoint>& known,
                                                      const StopCheck& check) {
    const auto model = SystemSpeech::installedModel(request.localeIdentifier);
    if (!model) return std::nullopt;
    const auto task = AppleFileTranscriptionEngine::task(request, *model, check);
    auto work = savedWork(task, check);
    if (!work) return std::nullopt;
    if (known) std::erase_if(work->completed, [&](const auto& heard) { return known->isCompleted(heard.chunk); });
    return work->outcomeIncludingIncomplete(task.request, task.engineIdentifier);
}

/// For each window of the recording what the speech model has understood, or else the system's recogniser.
std::optional<FileTranscriptionOutcome> savedOutcome(const FileTranscriptionRequest& request, const SpeechModel& model,
                                                     const StopCheck& check) {
    const auto work = savedWork({request, model.sha256, model.engineIdentifier}, check);
    std::optional<FileTranscriptionOutcome> rest;
    ignoringErrors([&] { rest = savedBySystem(request, work, check); });
    if (!work) return rest;
    FileTranscriptionOutcome outcome = work->outcomeIncludingIncomplete(request, model.engineIdentifier);
    if (!rest) return outcome;
    std::erase_if(outcome.gaps, [&rest](const FileTranscriptionGap& gap) {
        return std::ranges::count(rest->gaps, gap.startMs, &FileTranscriptionGap::startMs) == 0;
    });
    std::ranges::move(rest->segments, std::back_inserter(outcome.segments));
    std::ranges::stable_sort(outcome.segments, {}, &TranscriptSegment::startMs);
    return outcome;
}

}  // namespace

SessionTranscription::SessionTranscription(QString captureRootDirectory, FileTranscriptionEngines& engines,
                                           SpeechModel model)
    : captureRootDirectory_(std::move(captureRootDirectory)), engines_(engines), model_(std::move(model)) {}

bool SessionTranscription::hasDeferredTranscription(const CaptureSessionResult& session) {
    return session.audioPath && lacksTranscript(session);
}

bool SessionTranscription::hasLostNarration(const CaptureSessionResult& session) {
    return lacksTranscript(session) && !(session.audioPath && Files::exists(*session.audioPath));
}

Async<CaptureSessionResult> SessionTranscription::transcribeSealedBackgroundSession(
    CaptureSessionResult session, TranscriptionEngine::ProgressHandler progress) {
    const FileTranscriptionRequest request = fileTranscriptionRequest(session);
    std::shared_ptr<TranscriptionEngine> engine;
    QString reason =
        QStringLiteral("No speech engine for the language \"%1\" can be had.").arg(request.localeIdentifier);
    try {
        engine = co_await engines_.fileEngine(request.localeIdentifier);
    } catch (const BundledSpeechAssetError& error) {
        reason = error.message();
    }
    if (!engine) {
        addTranscriptionFailure(session, TranscriptionFailures::lackOfEngine(reason));
        co_return session;
    }

    const bool mayBeBettered = isSystemRecogniser(engine->engineIdentifier());
    FileTranscriptionOutcome outcome;
    try {
        outcome = co_await engine->transcribeFile(request, std::move(progress));
    } catch (const CancelledError&) {
        throw;
    } catch (...) {
        if (mayBeBettered) preferBetterEngine();
        throw;
    }
    const bool isPoor = mayBeMisheard(outcome.segments);
    if (isPoor || (mayBeBettered && !outcome.gaps.empty())) preferBetterEngine();

    session = applyingFileTranscription(outcome, std::move(session));
    if (isPoor) addTranscriptionFailure(session, TranscriptionFailures::uncertainTranscript());
    co_return session;
}

Async<std::optional<SpokenText>> SessionTranscription::transcribeNote(QString audioPath, QString localeIdentifier) {
    const std::shared_ptr<TranscriptionEngine> engine = co_await engines_.fileEngine(localeIdentifier);
    if (!engine) co_return std::nullopt;
    const FileTranscriptionRequest request{
        .sessionID = QUuid::createUuidV5(QUuid(), Paths::fileName(audioPath)),
        .audioPath = audioPath,
        .checkpointPath = Paths::parent(audioPath) + u'/' + FileTranscriptionCheckpoint::filename(model_.sha256),
        .localeIdentifier = localeIdentifier,
    };
    const FileTranscriptionOutcome outcome = co_await engine->transcribeFile(request, [](const auto&) {});
    QStringList sentences;
    for (const TranscriptSegment& segment : outcome.segments) sentences << segment.text;
    if (sentences.isEmpty() || !outcome.gaps.empty()) co_return std::nullopt;
    co_return SpokenText{.words = sentences.join(u' '), .mayBeMisheard = mayBeMisheard(outcome.segments)};
}

void SessionTranscription::preferBetterEngine() {
    if (engines_.useWhisperAfterAppleFailure()) throw RuntimeAssetError(RuntimeAssetError::Kind::unavailable);
}

std::optional<FileTranscriptionCheckpointStatus> SessionTranscription::transcriptionCheckpointStatus(
    const CaptureSessionResult& session) const {
    if (hasEvent(session, u"transcription.file.partial")) return FileTranscriptionCheckpointStatus::partial;
    if (hasEvent(session, u"transcription.file.completed")) return FileTranscriptionCheckpointStatus::completed;
    std::optional<FileTranscriptionCheckpointStatus> status;
    ignoringErrors([&] {
        const auto checkpoint = FileTranscriptionCheckpoint::load(fileTranscriptionRequest(session).checkpointPath);
        if (checkpoint) status = checkpoint->status;
    });
    return status;
}

Async<CaptureSessionResult> SessionTranscription::recoverTranscriptionProgress(CaptureSessionResult session) {
    const auto read = [request = fileTranscriptionRequest(session), model = model_](std::stop_token stop) {
        return savedOutcome(request, model, stop);
    };
    const std::optional<FileTranscriptionOutcome> outcome = co_await inBackground(read);
    if (!outcome) co_return session;
    session = applyingFileTranscription(*outcome, std::move(session));
    if (mayBeMisheard(outcome->segments)) {
        addTranscriptionFailure(session, TranscriptionFailures::uncertainTranscript());
    }
    co_return session;
}

FileTranscriptionRequest SessionTranscription::fileTranscriptionRequest(const CaptureSessionResult& session) const {
    const QString folder = Paths::clean(session.workingDirectory);
    const bool isSessionFolder = Paths::fileName(folder) == uuidText(session.descriptor.id) &&
                                 Files::isFolder(folder) &&
                                 Paths::resolved(Paths::parent(folder)) == Paths::resolved(captureRootDirectory_);
    const QString audioPath = session.audioPath.value_or(QString());
    const auto isNarration = [&](const CapturedAsset& asset) {
        return asset.kind == u"audio.original" && asset.sourcePath == audioPath;
    };
    if (!isSessionFolder || audioPath.isEmpty() || !std::ranges::any_of(session.assets, isNarration) ||
        !Paths::isInsideResolved(audioPath, folder)) {
        throw FileTranscriptionError(FileTranscriptionError::Kind::invalidInput);
    }

    const auto started =
        std::ranges::find(session.events, QStringLiteral("audio.recording.started"), &SessionEvent::type);
    return {
        .sessionID = session.descriptor.id,
        .audioPath = audioPath,
        .checkpointPath = folder + u'/' + FileTranscriptionCheckpoint::filename(model_.sha256),
        .localeIdentifier = session.descriptor.localeIdentifier,
        .audioStartOffsetMs = started == session.events.end() ? 0 : started->offsetMs,
    };
}
