#include "Capture/Transcription/WhisperCppTranscriptionEngine.h"

#include "Capture/Transcription/TranscribeSealedFile.h"
#include "Capture/Transcription/WhisperCppContext.h"
#include "Core/Async/Background.h"
#include "Core/Text/LanguageCode.h"
#include "Platform/Media/MonoConverter.h"

#include <algorithm>

using enum WhisperCppError::Kind;

namespace {

const QString anyLanguage = QStringLiteral("auto");

}  // namespace

WhisperCppTranscriptionEngine::WhisperCppTranscriptionEngine(BundledSpeechAssets& assets, FailureHandler failureHandler,
                                                             WhisperCppRuntimeConfiguration configuration)
    : assets_(assets), failureHandler_(std::move(failureHandler)), configuration_(std::move(configuration)) {}

Async<> WhisperCppTranscriptionEngine::prepare(QString localeIdentifier) {
    const QString modelPath = co_await assets_.verifiedModelPath();
    localeIdentifier_ = std::move(localeIdentifier);
    if (context_) co_return;
    context_ = co_await inBackground([modelPath, program = configuration_.program](const std::stop_token& stop) {
        return std::make_shared<WhisperCppContext>(program, modelPath, stop);
    });
}

Async<FileTranscriptionOutcome> WhisperCppTranscriptionEngine::transcribeFile(FileTranscriptionRequest request,
                                                                              ProgressHandler progress) {
    if (capture_) throw WhisperCppError(alreadyStarted);
    co_await prepare(request.localeIdentifier);
    const auto recognize = [context = context_](std::span<const float> samples, std::chrono::nanoseconds timeLimit,
                                                const std::stop_token& stop) {
        return context->transcribeTokens(samples, anyLanguage, timeLimit, stop);
    };
    FileTranscriptionOutcome outcome = co_await transcribeSealedFile(
        coordinator_, {std::move(request), assets_.model().sha256, engineIdentifier()}, recognize, std::move(progress));
    storage_.replaceWith(outcome.segments);
    co_return outcome;
}

Async<> WhisperCppTranscriptionEngine::start(std::shared_ptr<PcmStream> input) {
    if (!context_) throw WhisperCppError(notPrepared);
    if (capture_) throw WhisperCppError(alreadyStarted);
    storage_.reset();
    finalizationIssues_.clear();
    capture_ = work_.run(capture(std::move(input)));
    co_return;
}

Async<> WhisperCppTranscriptionEngine::stop() {
    if (!capture_) co_return;
    const auto endCapture = qScopeGuard([this] { capture_.reset(); });
    std::vector<float> samples = co_await std::move(*capture_);
    if (samples.empty()) {
        recordIssue(WhisperCppError(noPCMSamples).message());
    } else {
        co_await transcribe(std::move(samples));
    }
    storage_.closeAndFinishVolatile();
}

/// The whole stream is read, even if only its beginning is of use: the recording must not wait for us.
Async<std::vector<float>> WhisperCppTranscriptionEngine::capture(std::shared_ptr<PcmStream> input) {
    const auto limit = static_cast<std::size_t>(std::max<qint64>(configuration_.maximumCapturedSampleCount, 0));
    MonoConverter converter(16'000);
    std::vector<float> samples;
    samples.reserve(limit);
    bool isAccepting = true;
    while (const std::optional<PcmBuffer> sound = co_await input->next()) {
        if (!isAccepting || sound->samples.empty()) continue;
        try {
            const std::vector<float> converted = converter.convert(*sound);
            const std::size_t fitting = std::min(converted.size(), limit - samples.size());
            samples.insert(samples.end(), converted.begin(), converted.begin() + static_cast<std::ptrdiff_t>(fitting));
            if (fitting == converted.size()) continue;
            recordIssue(WhisperCppError(sampleLimitExceeded).message());
        } catch (const Error&) {
            recordIssue(WhisperCppError(audioConversionFailed).message());
        }
        isAccepting = false;
    }
    co_return samples;
}

Async<> WhisperCppTranscriptionEngine::transcribe(std::vector<float> samples) {
    const QString language = Text::languageCode(localeIdentifier_);
    const auto recognize = [context = context_, samples = std::move(samples),
                            timeLimit = configuration_.inferenceTimeout,
                            language = language.isEmpty() ? anyLanguage : language](const std::stop_token& stop) {
        return context->transcribe(samples, language, timeLimit, stop);
    };
    auto result = co_await inBackground(recognize).result();
    if (result.error()) {
        const QString message = messageOf(result.error());
        recordIssue(message);
        failureHandler_({.channel = CaptureChannel::transcription, .message = message});
        co_return;
    }
    for (const WhisperCppSegment& segment : result.take()) {
        storage_.accept({.id = QUuid::createUuid(),
                         .startMs = segment.startMs,
                         .endMs = segment.endMs,
                         .text = segment.text,
                         .localeIdentifier = localeIdentifier_,
                         .isFinal = true,
                         .engine = engineIdentifier()});
    }
}

void WhisperCppTranscriptionEngine::recordIssue(const QString& issue) {
    const bool isKnown = std::ranges::count(finalizationIssues_, issue) > 0;
    if (!isKnown) finalizationIssues_.push_back(issue);
}
