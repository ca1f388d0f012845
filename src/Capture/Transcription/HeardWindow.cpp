#include "Capture/Transcription/HeardWindow.h"

#include <algorithm>
#include <set>

HeardWindow::HeardWindow(FileTranscriptionChunkResult result) : result_(std::move(result)) {
    // A word in the middle of two cores belongs to the later one; after the last core there is none.
    const bool isLast = chunk().coreEndMs == chunk().windowEndMs;
    for (std::size_t place = 0; place < tokens().size(); ++place) {
        const qint64 middle = middleMs(place);
        const bool isBeforeEnd = middle < chunk().coreEndMs || (isLast && middle == chunk().coreEndMs);
        kept_.push_back(middle >= chunk().coreStartMs && isBeforeEnd);
    }
}

qint64 HeardWindow::middleMs(std::size_t place) const {
    return startMs(place) + std::max<qint64>(endMs(place) - startMs(place), 0) / 2;
}

void HeardWindow::keep(const Places& places, bool isKept) {
    for (const std::size_t place : places) kept_[place] = isKept;
}

QByteArray HeardWindow::utf8(const Places& places) const {
    QByteArray bytes;
    for (const std::size_t place : places) bytes += tokens()[place].utf8;
    return bytes;
}

HeardWindow::Places HeardWindow::wholePhrases(const Places& places) const {
    std::set<qint64> phrases;
    for (const std::size_t place : places) phrases.insert(tokens()[place].segmentIndex);
    Places whole;
    for (std::size_t place = 0; place < tokens().size(); ++place) {
        if (phrases.contains(tokens()[place].segmentIndex)) whole.push_back(place);
    }
    return whole;
}
