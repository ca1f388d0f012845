#include "Capture/Transcription/SealedAudioFileReader.h"

#include "Core/Models/Transcription/FileTranscription.h"
#include "Platform/Media/AudioFileError.h"
#include "Platform/Media/AudioFileReader.h"

#include <cmath>

using enum FileTranscriptionError::Kind;

namespace {

constexpr int wantedRate = 16'000;

}  // namespace

SealedAudioFileReader::SealedAudioFileReader(const QString& path) : path_(path) {
    const AudioFileReader file(path);
    if (file.length() <= 0) throw FileTranscriptionError(invalidInput);
    // In just this order: checkpoints compare the result, rounding errors included.
    durationMs_ = static_cast<qint64>(std::ceil(double(file.length()) / file.sampleRate() * 1000));
}

std::vector<float> SealedAudioFileReader::samples(const FileTranscriptionChunk& chunk, const StopCheck& check) const {
    check();
    if (chunk.windowDurationMs() <= 0) throw FileTranscriptionError(invalidInput);
    AudioFileReader file(path_);
    const qint64 start = chunk.windowStartMs * file.sampleRate() / 1000;
    const qint64 end = (chunk.windowEndMs * file.sampleRate() + 999) / 1000;  // the last moment may be cut in two

    std::vector<float> samples;
    try {
        samples = file.read(start, std::min(end, file.length()), wantedRate, check);
    } catch (const AudioFileError&) {
        throw FileTranscriptionError(audioConversion);
    }
    if (samples.empty()) throw FileTranscriptionError(invalidInput);
    const auto expected = static_cast<std::size_t>(chunk.windowDurationMs() * wantedRate / 1000);
    if (samples.size() > expected) samples.resize(expected);
    return samples;
}
