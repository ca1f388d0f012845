#include "Capture/Transcription/CondensedSound.h"

#include "Core/Text/CodePoints.h"

#include <algorithm>

namespace {

constexpr std::size_t samplesPerMs = 16;

qint64 milliseconds(std::size_t samples) { return static_cast<qint64>(samples / samplesPerMs); }

bool isPunctuation(const FileTranscriptionToken& token) {
    return std::ranges::none_of(QString::fromUtf8(token.utf8).toUcs4(), Text::isAlphanumeric);
}

}  // namespace

CondensedSound::CondensedSound(std::span<const float> samples) {
    for (const auto& range : FileTranscriptionDigitalSilence::speechRanges(samples)) {
        const std::size_t start = samples_.size();
        const auto speech = samples.subspan(range.start, range.end - range.start);
        samples_.insert(samples_.end(), speech.begin(), speech.end());
        stretches_.push_back({.startMs = milliseconds(start),
                              .endMs = milliseconds(samples_.size()),
                              .removedMs = milliseconds(range.start - start)});
    }
}

std::vector<FileTranscriptionToken> CondensedSound::putBack(std::vector<FileTranscriptionToken> tokens) const {
    if (stretches_.empty()) return {};
    auto stretch = stretches_.begin();
    qint64 addedPhrases = 0;
    qint64 phrase = -1;
    for (FileTranscriptionToken& token : tokens) {
        // Recognisers are not exact: a word may begin early in the pause before it or end late in the one after it.
        const qint64 middleMs = std::midpoint(token.startMs, token.endMs);
        const auto before = stretch;
        while (!isPunctuation(token) && middleMs >= stretch->endMs && std::next(stretch) != stretches_.end()) ++stretch;
        if (stretch != before && token.segmentIndex == phrase) ++addedPhrases;
        phrase = token.segmentIndex;

        token.segmentIndex += addedPhrases;
        token.startMs = std::clamp(token.startMs, stretch->startMs, stretch->endMs) + stretch->removedMs;
        token.endMs = std::clamp(token.endMs, stretch->startMs, stretch->endMs) + stretch->removedMs;
    }
    return tokens;
}
