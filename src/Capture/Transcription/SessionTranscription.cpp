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

bool isSystemRecogniser(const TranscriptionEngine& engine) { return engine.engineIdentifier().startsWith(u"apple."); }

/// What an engine has understood before it was interrupted.
std::optional<FileTranscriptionOutcome> savedOutcome(const FileTranscriptionCoordinator::Task& task,
                                                     const StopCheck& check) {
    const FileTranscriptionRequest& request = task.request;
    const auto checkpoint = FileTranscriptionCheckpoint::load(request.checkpointPath);
    if (!checkpoint) return std::nullopt;
    const qint64 durationMs = SealedAudioFileReader(request.audioPath).durationMs();
    checkpoint->validate(
        FileTranscriptionCheckpoint::begin(request, task.modelSHA256, task.configuration, durationMs, check));
    return checkpoint->outcomeIncludingIncomplete(request, task.engineIdentifier);
}

/// The speech model's, or else that of the system's recogniser.
std::optional<FileTranscriptionOutcome> bestSavedOutcome(const FileTranscriptionRequest& request,
                                                         const SpeechModel& model, const StopCheck& check) {
    if (auto outcome = savedOutcome({request, model.sha256, model.engineIdentifier}, check)) return outcome;
    const auto system = SystemSpeech::installedModel(request.localeIdentifier);
    if (!system) return std::nullopt;
    return savedOutcome(AppleFileTranscriptionEngine::task(request, *system, check), check);
}

}  // namespace

SessionTranscription::SessionTranscription(QString captureRootDirectory, FileTranscriptionEngines& engines,
                                           SpeechModel model)
    : captureRootDirectory_(std::move(captureRootDirectory)), engines_(engines), model_(std::move(model)) {}

bool SessionTranscription::hasDeferredTranscription(const CaptureSessionResult& session) {
    return session.audioPath &&
           (hasEvent(session, u"transcription.file.pending") || hasEvent(session, u"transcription.file.partial"));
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
        addTranscriptionFailure(session,
                                reason + QStringLiteral(" The original recording is retained without a transcript."));
        co_return session;
    }

    FileTranscriptionOutcome outcome;
    try {
        outcome = co_await engine->transcribeFile(request, std::move(progress));
    } catch (const CancelledError&) {
        throw;
    } catch (...) {
        if (isSystemRecogniser(*engine)) preferBetterEngine();
        throw;
    }
    const bool isPoor = isSystemRecogniser(*engine) && AppleTranscriptionQualityPolicy::needsFallback(outcome.segments);
    if (isPoor || (isSystemRecogniser(*engine) && !outcome.gaps.empty())) preferBetterEngine();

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
    co_return SpokenText{.words = sentences.join(u' '),
                         .mayBeMisheard = isSystemRecogniser(*engine) &&
                                          AppleTranscriptionQualityPolicy::needsFallback(outcome.segments)};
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
        return bestSavedOutcome(request, model, stop);
    };
    const std::optional<FileTranscriptionOutcome> outcome = co_await inBackground(read);
    if (outcome) session = applyingFileTranscription(*outcome, std::move(session));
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
