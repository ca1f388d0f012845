#include "Capture/Transcription/FileTranscriptionAssembler.h"

#include "Capture/Transcription/TranscriptSeam.h"
#include "Core/Files/Sha256.h"
#include "Core/Saturating.h"
#include "Core/Text/Characters.h"
#include "Core/Text/Utf8.h"
#include "Core/Text/WhiteSpace.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

/// Long words count for more.
std::optional<double> confidence(const HeardWindow& window, const HeardWindow::Places& places) {
    double sum = 0;
    double weights = 0;
    for (const std::size_t place : places) {
        const FileTranscriptionToken& token = window.tokens()[place];
        if (!token.confidence || !(*token.confidence >= 0 && *token.confidence <= 1)) continue;
        const qsizetype characters = Text::characterCount(Text::fromRepairedUtf8(token.utf8));
        const auto weight = static_cast<double>(std::max<qsizetype>(characters, 1));
        sum += *token.confidence * weight;
        weights += weight;
    }
    if (weights == 0) return std::nullopt;
    return sum / weights;
}

/// What is kept of a window, by the engine's phrases.
std::map<qint64, HeardWindow::Places> keptPhrases(const HeardWindow& window) {
    std::map<qint64, HeardWindow::Places> phrases;
    for (std::size_t place = 0; place < window.tokens().size(); ++place) {
        if (window.isKept(place)) phrases[window.tokens()[place].segmentIndex].push_back(place);
    }
    return phrases;
}

}  // namespace

std::vector<TranscriptSegment> FileTranscriptionAssembler::segments(std::vector<FileTranscriptionChunkResult> results,
                                                                    const FileTranscriptionRequest& request,
                                                                    const QString& engineIdentifier) {
    std::ranges::stable_sort(results, {}, [](const auto& result) { return result.chunk.index; });
    std::vector<HeardWindow> windows(std::make_move_iterator(results.begin()), std::make_move_iterator(results.end()));
    for (std::size_t right = 1; right < windows.size(); ++right) {
        HeardWindow& left = windows[right - 1];
        const bool areNeighbours = left.chunk().index + 1 == windows[right].chunk().index;
        if (areNeighbours) TranscriptSeam(left, windows[right]).resolve();
    }

    std::vector<TranscriptSegment> segments;
    for (const HeardWindow& window : windows) {
        for (const auto& [phrase, places] : keptPhrases(window)) {
            const QString text = Text::trimmed(Text::fromRepairedUtf8(window.utf8(places)));
            if (text.isEmpty()) continue;
            const qint64 startMs = saturatingAdd(request.audioStartOffsetMs, window.startMs(places.front()));
            const qint64 endMs = saturatingAdd(request.audioStartOffsetMs, window.endMs(places.back()));
            segments.push_back({
                .id = stableID(
                    QStringLiteral("%1:%2:%3").arg(uuidText(request.sessionID)).arg(window.chunk().index).arg(phrase)),
                .startMs = std::max<qint64>(startMs, 0),
                .endMs = std::max(endMs, startMs),
                .text = text,
                .localeIdentifier = request.localeIdentifier,
                .isFinal = true,
                .confidence = confidence(window, places),
                .engine = engineIdentifier,
            });
        }
    }
    std::ranges::stable_sort(
        segments, {}, [](const TranscriptSegment& segment) { return std::pair(segment.startMs, segment.endMs); });
    return segments;
}

QUuid FileTranscriptionAssembler::stableID(const QString& key) {
    Sha256 hash;
    hash.add(key.toUtf8());
    return QUuid::fromRfc4122(hash.digest().first(16));
}
