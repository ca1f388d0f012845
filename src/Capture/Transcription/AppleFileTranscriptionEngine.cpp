#include "Capture/Transcription/AppleFileTranscriptionEngine.h"

#include "Capture/Transcription/FileTranscriptionCheckpoint.h"
#include "Capture/Transcription/SpeechTokens.h"
#include "Capture/Transcription/TranscribeSealedFile.h"
#include "Core/Async/Background.h"
#include "Core/Files/Folders.h"
#include "Core/Files/Paths.h"
#include "Core/Files/Sha256.h"
#include "Core/Files/VantleFileHash.h"
#include "Core/Models/Jobs/BackgroundWorkJob.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Core/Text/AppText.h"

#include <QSysInfo>

using namespace std::chrono_literals;

namespace {

/// The system may bring another model at any time; with that one a transcription begins anew.
QString checkpointIdentity(const SystemSpeech::Model& model, const StopCheck& check) {
    Sha256 files;
    for (const FolderEntry& entry : Files::contents(model.folder)) {
        if (entry.kind != FileKind::file) continue;
        files.add((entry.path + VantleFileHash::hexDigest(model.folder + u'/' + entry.path, check)).toUtf8());
    }
    return QStringLiteral("apple-file-v2:speech:%1:%2:%3")
        .arg(model.localeIdentifier, QSysInfo::prettyProductName(), files.hexDigest());
}

}  // namespace

std::unique_ptr<AppleFileTranscriptionEngine> AppleFileTranscriptionEngine::available(const QString& localeIdentifier,
                                                                                      const QString& program) {
    auto model = SystemSpeech::installedModel(localeIdentifier);
    if (!model) return nullptr;
    return std::unique_ptr<AppleFileTranscriptionEngine>(new AppleFileTranscriptionEngine(*std::move(model), program));
}

FileTranscriptionCoordinator::Task AppleFileTranscriptionEngine::task(FileTranscriptionRequest request,
                                                                      const SystemSpeech::Model& model,
                                                                      const StopCheck& check) {
    const QString identity = checkpointIdentity(model, check);
    request.checkpointPath =
        Paths::parent(request.checkpointPath) + u'/' + FileTranscriptionCheckpoint::filename(identity);
    return {std::move(request), identity, identifier};
}

AppleFileTranscriptionEngine::AppleFileTranscriptionEngine(SystemSpeech::Model model, QString program)
    : model_(std::move(model)), program_(std::move(program)) {}

Async<> AppleFileTranscriptionEngine::prepare(QString) {
    if (!SystemSpeech::installedModel(model_.localeIdentifier)) {
        throw RuntimeAssetError(RuntimeAssetError::Kind::unavailable);
    }
    co_await inBackground([program = program_, folder = model_.folder](const std::stop_token& stop) {
        SpeechProcess(program, {folder}, SpeechProcess::deadlineIn(1min), stop);
    });
}

Async<std::vector<TranscriptSegment>> AppleFileTranscriptionEngine::segments() { co_return storage_.snapshot(); }

Async<FileTranscriptionOutcome> AppleFileTranscriptionEngine::transcribeFile(FileTranscriptionRequest request,
                                                                             ProgressHandler progress) {
    co_await prepare(model_.localeIdentifier);
    const auto work = co_await inBackground(
        [request, model = model_](const std::stop_token& stop) { return task(request, model, stop); });
    const auto recognize = [program = program_, folder = model_.folder](std::span<const float> samples,
                                                                        std::chrono::nanoseconds timeLimit,
                                                                        const std::stop_token& stop) {
        const auto deadline = SpeechProcess::deadlineIn(timeLimit);
        try {
            SpeechProcess recognizer(program, {folder}, deadline, stop);
            return SpeechTokens::of(recognizer.recognize(samples, {}, deadline, stop), samples.size());
        } catch (const SpeechProcessError& error) {
            if (error.kind() != SpeechProcessError::Kind::timedOut) throw;
            throw BackgroundWorkFailure(AppText::bilingual(
                u"系统语音处理超时，原录音与已完成的转写已保留。",
                u"The system's speech recognition timed out. The recording and what was transcribed so far are kept."));
        }
    };
    FileTranscriptionOutcome outcome =
        co_await transcribeSealedFile(coordinator_, work, recognize, std::move(progress));
    storage_.replaceWith(outcome.segments);
    co_return outcome;
}
