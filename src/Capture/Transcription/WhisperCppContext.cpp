#include "Capture/Transcription/WhisperCppContext.h"

#include "Capture/Transcription/CondensedSound.h"
#include "Capture/Transcription/SpeechTokens.h"
#include "Core/Models/Transcription/FileTranscription.h"
#include "Core/Text/AppText.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

QString textOf(WhisperCppError::Kind kind) {
    using enum WhisperCppError::Kind;
    switch (kind) {
        case inferenceFailed:
            return QStringLiteral("Bundled offline transcription failed with code %1.");
        case notPrepared:
            return QStringLiteral("The bundled offline transcription engine was not prepared.");
        case alreadyStarted:
            return QStringLiteral("The bundled offline transcription engine is already running.");
        case noPCMSamples:
            return QStringLiteral(
                "No microphone PCM samples reached bundled offline transcription; the original recording is retained "
                "but the transcript may be incomplete.");
        case sampleLimitExceeded:
            return QStringLiteral(
                "The bounded compatibility transcription input reached capacity; the original recording is retained.");
        case unableToInitializeModel:
            return AppText::bilingual(u"无法加载离线语音模型。",
                                      u"The bundled offline speech model could not be initialized.");
        case audioConversionFailed:
            return QStringLiteral("Microphone audio conversion failed.");
        case inferenceAlreadyRunning:
            return QStringLiteral("Bundled offline transcription is already processing another batch.");
        case inferenceTimedOut:
            return QStringLiteral(
                "This offline transcription segment exceeded its time limit; the original recording is retained.");
    }
    return {};
}

}  // namespace

WhisperCppError::WhisperCppError(Kind kind) : WhisperCppError(kind, textOf(kind)) {}

WhisperCppError WhisperCppError::inferenceFailed(const SpeechProcessError& reason) {
    return {Kind::inferenceFailed,
            reason.wasKilled() ? reason.message() : textOf(Kind::inferenceFailed).arg(reason.code())};
}

WhisperCppContext::WhisperCppContext(QString program, QString modelPath, const std::stop_token& stop)
    : program_(std::move(program)), modelPath_(std::move(modelPath)) {
    try {
        process_.emplace(program_, QStringList(modelPath_), SpeechProcess::deadlineIn(2min), stop);
    } catch (const SpeechProcessError&) {
        throw WhisperCppError(WhisperCppError::Kind::unableToInitializeModel);
    }
}

std::vector<WhisperCppSegment> WhisperCppContext::transcribe(std::span<const float> samples,
                                                             const QString& languageCode,
                                                             std::chrono::nanoseconds timeLimit,
                                                             const std::stop_token& stop) {
    const auto turn = begin(samples);
    std::vector<WhisperCppSegment> segments;
    for (const auto& phrase : recognize(samples, languageCode, SpeechProcess::deadlineIn(timeLimit), stop)) {
        const QString text = SpeechTokens::text(phrase);
        if (!text.isEmpty()) segments.push_back({phrase.startMs, phrase.endMs, text});
    }
    return segments;
}

std::vector<FileTranscriptionToken> WhisperCppContext::transcribeTokens(std::span<const float> samples,
                                                                        const QString& languageCode,
                                                                        std::chrono::nanoseconds timeLimit,
                                                                        const std::stop_token& stop) {
    const auto turn = begin(samples);
    const Deadline deadline = SpeechProcess::deadlineIn(timeLimit);
    const CondensedSound sound(samples);
    if (sound.samples().empty()) return {};
    return sound.putBack(
        SpeechTokens::of(recognize(sound.samples(), languageCode, deadline, stop), sound.samples().size()));
}

std::unique_lock<std::mutex> WhisperCppContext::begin(std::span<const float> samples) {
    std::unique_lock turn(isTranscribing_, std::try_to_lock);
    if (!turn) throw WhisperCppError(WhisperCppError::Kind::inferenceAlreadyRunning);
    if (!std::ranges::all_of(samples, [](float sample) { return std::isfinite(sample); })) {
        throw FileTranscriptionError(FileTranscriptionError::Kind::audioConversion);
    }
    return turn;
}

QList<RecognizedPhrase> WhisperCppContext::recognize(std::span<const float> samples, const QString& languageCode,
                                                     Deadline deadline, const std::stop_token& stop) {
    if (deadline <= std::chrono::steady_clock::now()) throw WhisperCppError(WhisperCppError::Kind::inferenceTimedOut);
    try {
        if (!process_) process_.emplace(program_, QStringList(modelPath_), deadline, stop);
        return process_->recognize(samples, languageCode.toUtf8(), deadline, stop);
    } catch (const SpeechProcessError& error) {
        process_.reset();
        if (error.kind() == SpeechProcessError::Kind::failed) throw WhisperCppError::inferenceFailed(error);
        throw WhisperCppError(WhisperCppError::Kind::inferenceTimedOut);
    } catch (...) {
        process_.reset();
        throw;
    }
}
