#include "Capture/Transcription/FileTranscriptionCoordinator.h"

#include "Capture/Transcription/FileTranscriptionAssembler.h"
#include "Capture/Transcription/FileTranscriptionCheckpoint.h"
#include "Core/ErrorReport.h"
#include "Core/Files/Move.h"
#include "Core/Json/JsonText.h"
#include "Core/Saturating.h"
#include "Core/Uuid.h"

#include <QScopeGuard>

using enum FileTranscriptionError::Kind;

namespace {

/// One transcription from its first look at the recording to its outcome.
class Run {
  public:
    Run(const FileTranscriptionCoordinator::Task& task, const FileTranscriptionAudioReading& reader,
        const FileTranscriptionInference& inference, const TranscriptionEngine::ProgressHandler& progress,
        const std::stop_token& stop)
        : task_(task),
          request_(task.request),
          reader_(reader),
          inference_(inference),
          progress_(progress),
          stop_(stop) {}

    FileTranscriptionOutcome run() {
        begin();
        try {
            for (const FileTranscriptionChunk& chunk : plan_) {
                check_();
                if (!checkpoint_.isCompleted(chunk)) transcribe(chunk);
            }
            finish();
        } catch (...) {
            const bool isStopped = isCancellation(std::current_exception()) || stop_.stop_requested();
            // Whatever comes of this, the first failure is the one to tell. Each window was saved on its own.
            ignoringErrors([&] {
                save(isStopped ? FileTranscriptionCheckpointStatus::cancelled
                               : FileTranscriptionCheckpointStatus::partial);
            });
            throw;
        }
        return {
            .segments = FileTranscriptionAssembler::segments(checkpoint_.completed, request_, task_.engineIdentifier),
            .gaps = checkpoint_.gaps};
    }

  private:
    /// Goes on with what an earlier run has left. The file stays as it is until it is clear that this can be done.
    void begin() {
        checkpoint_ = FileTranscriptionCheckpoint::begin(request_, task_.modelSHA256, task_.configuration,
                                                         reader_.durationMs(), check_);
        plan_ = FileTranscriptionChunk::plan(reader_.durationMs(), task_.configuration);
        if (plan_.empty()) throw FileTranscriptionError(invalidInput);

        auto earlier = earlierWork();
        if (earlier && !earlier->isOutdated(checkpoint_)) {
            earlier->validate(checkpoint_);
            checkpoint_.completed = std::move(earlier->completed);
        }
        save(FileTranscriptionCheckpointStatus::running);
    }

    /// A damaged checkpoint is kept under another name: the recording needs a transcript all the same.
    std::optional<FileTranscriptionCheckpoint> earlierWork() const {
        const QString& path = request_.checkpointPath;
        try {
            return FileTranscriptionCheckpoint::load(path);
        } catch (const JsonError&) {  // NOLINT(bugprone-empty-catch)
        } catch (const FileTranscriptionError& error) {
            if (error.kind() != invalidCheckpoint) throw;
        }
        Files::move(path, path + QStringLiteral(".damaged-") + uuidText(QUuid::createUuid()).first(8));
        return std::nullopt;
    }

    void transcribe(const FileTranscriptionChunk& chunk) {
        report(chunk.index + 1);
        std::optional<QString> failure;
        for (const quint64 timeLimit :
             {task_.configuration.firstTimeoutNanoseconds, task_.configuration.retryTimeoutNanoseconds}) {
            try {
                checkpoint_.complete(chunk, hear(chunk, std::chrono::nanoseconds(timeLimit)));
                failure.reset();
                break;
            } catch (const CancelledError&) {
                throw;
            } catch (...) {
                check_();  // whatever fails after a stop has failed because of it
                failure = messageOf(std::current_exception());
            }
        }
        if (failure) addGap(chunk.coreStartMs, chunk.coreEndMs, *failure);
        save(FileTranscriptionCheckpointStatus::running);
    }

    std::vector<FileTranscriptionToken> hear(const FileTranscriptionChunk& chunk, std::chrono::nanoseconds timeLimit) {
        check_();
        auto tokens = inference_(reader_.samples(chunk, check_), timeLimit, stop_);
        check_();
        return tokens;
    }

    void finish() {
        const qint64 limitMs = task_.configuration.maximumDurationMs;
        if (limitMs < reader_.durationMs()) {
            addGap(limitMs, reader_.durationMs(),
                   QStringLiteral("Audio beyond the %1-minute capture limit is retained but was not transcribed.")
                       .arg(limitMs / 60'000));
        }
        if (FileTranscriptionInputIdentity::read(request_.audioPath, check_) != checkpoint_.input) {
            throw FileTranscriptionError(checkpointMismatch);
        }
        save(checkpoint_.gaps.empty() ? FileTranscriptionCheckpointStatus::completed
                                      : FileTranscriptionCheckpointStatus::partial);
        report(std::nullopt);
    }

    void addGap(qint64 startMs, qint64 endMs, const QString& message) {
        const qint64 offsetMs = request_.audioStartOffsetMs;
        checkpoint_.gaps.push_back({saturatingAdd(offsetMs, startMs), saturatingAdd(offsetMs, endMs), message});
    }

    void report(std::optional<qint64> currentChunk) const {
        progress_({.completedChunks = std::ssize(checkpoint_.completed),
                   .totalChunks = std::ssize(plan_),
                   .currentChunk = currentChunk,
                   .failedChunks = std::ssize(checkpoint_.gaps)});
    }

    void save(FileTranscriptionCheckpointStatus status) {
        checkpoint_.status = status;
        checkpoint_.save(request_.checkpointPath);
    }

    const FileTranscriptionCoordinator::Task& task_;
    const FileTranscriptionRequest& request_;
    const FileTranscriptionAudioReading& reader_;
    const FileTranscriptionInference& inference_;
    const TranscriptionEngine::ProgressHandler& progress_;
    const std::stop_token stop_;
    const StopCheck check_{stop_};

    std::vector<FileTranscriptionChunk> plan_;
    FileTranscriptionCheckpoint checkpoint_;
};

}  // namespace

FileTranscriptionOutcome FileTranscriptionCoordinator::run(const Task& task,
                                                           const FileTranscriptionAudioReading& reader,
                                                           const FileTranscriptionInference& inference,
                                                           const TranscriptionEngine::ProgressHandler& progress,
                                                           std::stop_token stop) {
    {
        std::unique_lock lock(mutex_);
        const auto isDecided = [this] { return !running_ || !running_->stop_requested(); };
        if (!ended_.wait(lock, stop, isDecided)) throw CancelledError();
        if (running_) throw FileTranscriptionError(alreadyRunning);
        running_ = stop;
    }
    const auto end = qScopeGuard([this] {
        const std::scoped_lock lock(mutex_);
        running_.reset();
        ended_.notify_all();
    });
    return Run(task, reader, inference, progress, stop).run();
}
