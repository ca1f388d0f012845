#include "Capture/Transcription/WhisperCppContext.h"

#include "Capture/Transcription/CondensedSound.h"
#include "Capture/Transcription/SpeechTokens.h"
#include "Capture/Transcription/WhisperCppError.h"
#include "Core/Models/Transcription/FileTranscription.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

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
        if (error.kind() == SpeechProcessError::Kind::failed) throw WhisperCppError::inferenceFailed(error.code());
        throw WhisperCppError(WhisperCppError::Kind::inferenceTimedOut);
    } catch (...) {
        process_.reset();
        throw;
    }
}
