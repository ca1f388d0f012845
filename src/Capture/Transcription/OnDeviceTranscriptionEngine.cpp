#include "Capture/Transcription/OnDeviceTranscriptionEngine.h"

#include "Capture/Transcription/SpeechTokens.h"
#include "Core/Async/AsyncDeadline.h"
#include "Core/Models/Capture/CaptureSessionError.h"
#include "Core/Models/Runtime/RuntimeAssetError.h"
#include "Platform/Media/MonoConverter.h"

using namespace std::chrono_literals;

namespace {

/// For the recogniser to load its model, and to answer.
constexpr auto patience = 1min;

/// Nothing for sound that can't be converted: the recogniser goes on with what follows.
std::vector<float> converted(MonoConverter& converter, const PcmBuffer& sound) {
    try {
        return converter.convert(sound);
    } catch (const Error&) {
        return {};
    }
}

}  // namespace

OnDeviceTranscriptionEngine::OnDeviceTranscriptionEngine(Clock& clock, FailureHandler failureHandler,
                                                         SegmentHandler segmentHandler, QString program)
    : clock_(clock),
      failureHandler_(std::move(failureHandler)),
      segmentHandler_(std::move(segmentHandler)),
      program_(std::move(program)) {}

Async<> OnDeviceTranscriptionEngine::prepare(QString localeIdentifier) {
    model_ = SystemSpeech::installedModel(localeIdentifier);
    if (!model_) throw RuntimeAssetError(RuntimeAssetError::Kind::unavailable);
    localeIdentifier_ = std::move(localeIdentifier);
    co_return;
}

Async<> OnDeviceTranscriptionEngine::start(std::shared_ptr<PcmStream> input) {
    if (!model_) {
        throw CaptureSessionError::collectorFailed(CaptureChannel::transcription,
                                                   QStringLiteral("The transcription engine was not prepared."));
    }
    storage_.reset();
    finalizationIssues_.clear();
    Recognizer recognizer =
        co_await inBackground([program = program_, folder = model_->folder](const std::stop_token& stop) {
            const QStringList arguments{folder, QStringLiteral("--live")};
            return std::make_shared<SpeechProcess>(program, arguments, SpeechProcess::deadlineIn(patience), stop);
        });
    listening_ = work_.run(listen(std::move(recognizer), std::move(input)));
}

Async<> OnDeviceTranscriptionEngine::stop() {
    constexpr qint64 timeLimitMs = 2000;
    if (listening_) {
        const auto outcome = co_await AsyncDeadline::run(clock_, timeLimitMs, std::move(*listening_));
        listening_.reset();
        if (outcome.isTimedOut()) {
            work_.endAll();
            finalizationIssues_.push_back(
                QStringLiteral("The on-device speech analyzer did not finalize within %1 ms.").arg(timeLimitMs));
        }
    }
    storage_.closeAndFinishVolatile();
}

Async<> OnDeviceTranscriptionEngine::listen(Recognizer recognizer, std::shared_ptr<PcmStream> input) {
    try {
        MonoConverter converter(16'000);
        while (const std::optional<PcmBuffer> sound = co_await input->next()) {
            std::vector<float> samples = converted(converter, *sound);
            if (!samples.empty()) co_await hear(recognizer, std::move(samples));
        }
        co_await hear(recognizer, {});  // the end
    } catch (const Error& error) {
        finalizationIssues_.push_back(error.message());
        failureHandler_({.channel = CaptureChannel::transcription, .message = error.message()});
    }
}

Async<> OnDeviceTranscriptionEngine::hear(Recognizer recognizer, std::vector<float> samples) {
    const auto recognize = [recognizer, samples = std::move(samples)](const std::stop_token& stop) {
        return recognizer->recognize(samples, {}, SpeechProcess::deadlineIn(patience), stop);
    };
    for (const RecognizedPhrase& phrase : co_await inBackground(recognize)) {
        const auto segment = storage_.accept({.id = QUuid::createUuid(),
                                              .startMs = phrase.startMs,
                                              .endMs = phrase.endMs,
                                              .text = SpeechTokens::text(phrase),
                                              .localeIdentifier = localeIdentifier_,
                                              .isFinal = phrase.isFinal,
                                              .engine = engineIdentifier()});
        if (segment) segmentHandler_(*segment);
    }
}
