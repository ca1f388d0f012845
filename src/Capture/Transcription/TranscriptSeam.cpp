#include "Capture/Transcription/TranscriptSeam.h"

#include "Core/Text/Canonical.h"
#include "Core/Text/CodePoints.h"
#include "Core/Text/Utf8.h"
#include "Core/Text/WhiteSpace.h"

#include <algorithm>
#include <limits>
#include <set>

namespace {

constexpr qint64 largestShiftMs = 1000;

bool isWord(const FileTranscriptionToken& token) {
    const auto text = Text::fromUtf8(token.utf8);
    return text && std::ranges::any_of(text->toUcs4(), Text::isAlphanumeric);
}

/// Short phrases are too easily alike by chance.
bool isLongEnough(const QString& phrase) {
    const auto codePoints = phrase.toUcs4();
    const auto isChinese = [](char32_t codePoint) { return codePoint >= 0x3400 && codePoint <= 0x9FFF; };
    if (std::ranges::count_if(codePoints, isChinese) > 3) return true;
    return std::ranges::count_if(codePoints, Text::isLetter) >= 8 && phrase.simplified().contains(u' ');
}

bool isSameWord(const HeardWindow& left, std::size_t leftPlace, const HeardWindow& right, std::size_t rightPlace) {
    const QByteArray& text = left.tokens()[leftPlace].utf8;
    return !text.isEmpty() && text == right.tokens()[rightPlace].utf8 &&
           std::abs(left.startMs(leftPlace) - right.startMs(rightPlace)) <= largestShiftMs;
}

bool hasOtherWords(const HeardWindow& window, const HeardWindow::Places& places, const HeardWindow::Places& known) {
    return std::ranges::any_of(places, [&](std::size_t place) {
        return !std::ranges::binary_search(known, place) && isWord(window.tokens()[place]);
    });
}

}  // namespace

TranscriptSeam::TranscriptSeam(HeardWindow& left, HeardWindow& right)
    : left_(left), right_(right), startMs_(right.chunk().windowStartMs), endMs_(left.chunk().windowEndMs) {}

void TranscriptSeam::resolve() {
    if (keepRepeatedPhrase()) return;
    const Matches same = matches();
    if (keepFurtherSpeech(left_, same.left, right_, same.right)) return;
    if (keepFurtherSpeech(right_, same.right, left_, same.left)) return;
    keepOneOfEach(same);
}

bool TranscriptSeam::keepRepeatedPhrase() {
    const auto heardLeft = phrases(left_);
    const auto heardRight = phrases(right_);
    if (!heardLeft || !heardRight) return false;
    const bool isTwiceOnTheLeft = heardLeft->size() == 2;
    const auto& twice = isTwiceOnTheLeft ? *heardLeft : *heardRight;
    const auto& once = isTwiceOnTheLeft ? *heardRight : *heardLeft;
    if (twice.size() != 2 || once.size() != 1) return false;

    const Phrase& first = twice[0];
    const Phrase& second = twice[1];
    const Phrase& single = once[0];
    const qint64 seamMs = right_.chunk().coreStartMs;
    const bool isSamePhrase = Text::sameText(first.text, second.text) && Text::sameText(first.text, single.text);
    const bool areAroundSeam = first.endMs <= second.startMs && first.endMs <= seamMs && seamMs < second.endMs;
    const bool coversBoth = single.startMs < first.endMs && second.startMs < single.endMs &&
                            single.durationMs() >= first.durationMs() + second.durationMs();
    if (!isSamePhrase || !isLongEnough(first.text) || !areAroundSeam || !coversBoth) return false;

    for (const Phrase& phrase : *heardLeft) left_.keep(phrase.places, isTwiceOnTheLeft);
    for (const Phrase& phrase : *heardRight) right_.keep(phrase.places, !isTwiceOnTheLeft);
    return true;
}

bool TranscriptSeam::keepFurtherSpeech(HeardWindow& reference, const Places& referenceMatches, HeardWindow& candidate,
                                       const Places& candidateMatches) const {
    const auto isWordOf = [](const HeardWindow& window) {
        return [&window](std::size_t place) { return isWord(window.tokens()[place]); };
    };
    if (std::ranges::count_if(referenceMatches, isWordOf(reference)) < 2) return false;
    if (!isLongEnough(Text::fromRepairedUtf8(reference.utf8(referenceMatches)))) return false;

    const Places referencePhrase = reference.wholePhrases(referenceMatches);
    const Places candidatePhrase = candidate.wholePhrases(candidateMatches);
    if (hasOtherWords(reference, referencePhrase, referenceMatches)) return false;
    if (hasOtherWords(candidate, candidatePhrase, candidateMatches)) return false;
    for (std::size_t place = referenceMatches.back() + 1; place < reference.tokens().size(); ++place) {
        if (touches(reference, place) && isWord(reference.tokens()[place])) return false;
    }

    Places furtherWords;
    for (std::size_t place = candidateMatches.back() + 1; place < candidate.tokens().size(); ++place) {
        const bool isInPhrase = std::ranges::binary_search(candidatePhrase, place);
        if (!isInPhrase && contains(candidate, place) && isWord(candidate.tokens()[place])) {
            furtherWords.push_back(place);
        }
    }
    if (furtherWords.empty()) return false;

    qint64 phraseEndMs = candidate.chunk().windowStartMs;
    for (const std::size_t place : candidatePhrase) phraseEndMs = std::max(phraseEndMs, candidate.endMs(place));
    const Places furtherPhrases = candidate.wholePhrases(furtherWords);
    const bool comesAfterwards = std::ranges::all_of(furtherPhrases, [&](std::size_t place) {
        return place > candidateMatches.back() && candidate.startMs(place) >= phraseEndMs &&
               contains(candidate, place) && Text::fromUtf8(candidate.tokens()[place].utf8);
    });
    if (!comesAfterwards) return false;

    reference.keep(referencePhrase, true);
    candidate.keep(candidatePhrase, false);
    candidate.keep(furtherPhrases, true);
    return true;
}

void TranscriptSeam::keepOneOfEach(const Matches& matches) {
    for (std::size_t i = 0; i < matches.left.size(); ++i) {
        const std::size_t left = matches.left[i];
        const std::size_t right = matches.right[i];
        if (left_.isKept(left) != right_.isKept(right)) continue;
        const bool isBeforeSeam = (left_.middleMs(left) + right_.middleMs(right)) / 2 < right_.chunk().coreStartMs;
        left_.keep(left, isBeforeSeam);
        right_.keep(right, !isBeforeSeam);
    }
}

/// The longest run of equal words; of several, the one whose times differ least.
TranscriptSeam::Matches TranscriptSeam::matches() const {
    const Places left = overlapping(left_);
    const Places right = overlapping(right_);
    Matches best;
    qint64 leastShiftMs = std::numeric_limits<qint64>::max();
    for (std::size_t leftStart = 0; leftStart < left.size(); ++leftStart) {
        for (std::size_t rightStart = 0; rightStart < right.size(); ++rightStart) {
            std::size_t length = 0;
            qint64 shiftMs = 0;
            while (leftStart + length < left.size() && rightStart + length < right.size() &&
                   isSameWord(left_, left[leftStart + length], right_, right[rightStart + length])) {
                shiftMs +=
                    std::abs(left_.startMs(left[leftStart + length]) - right_.startMs(right[rightStart + length]));
                ++length;
            }
            const std::size_t longest = best.left.size();
            if (length < longest || (length == longest && shiftMs >= leastShiftMs)) continue;
            const auto run = [length](const Places& places, std::size_t start) {
                const auto first = places.begin() + std::ptrdiff_t(start);
                return Places(first, first + std::ptrdiff_t(length));
            };
            best = {run(left, leftStart), run(right, rightStart)};
            leastShiftMs = shiftMs;
        }
    }
    if (best.left.size() == 1) {
        const std::size_t one = best.left.front();
        const std::size_t other = best.right.front();
        const bool areAtOnce =
            std::max(left_.startMs(one), right_.startMs(other)) < std::min(left_.endMs(one), right_.endMs(other));
        if (!areAtOnce) return {};
    }
    return best;
}

HeardWindow::Places TranscriptSeam::overlapping(const HeardWindow& window) const {
    Places places;
    for (std::size_t place = 0; place < window.tokens().size(); ++place) {
        if (touches(window, place)) places.push_back(place);
    }
    return places;
}

bool TranscriptSeam::touches(const HeardWindow& window, std::size_t place) const {
    return window.endMs(place) >= startMs_ && window.startMs(place) <= endMs_;
}

bool TranscriptSeam::contains(const HeardWindow& window, std::size_t place) const {
    return window.startMs(place) >= startMs_ && window.endMs(place) <= endMs_;
}

std::optional<std::vector<TranscriptSeam::Phrase>> TranscriptSeam::phrases(const HeardWindow& window) const {
    std::vector<Phrase> found;
    std::set<qint64> seen;
    for (std::size_t start = 0; start < window.tokens().size();) {
        const qint64 index = window.tokens()[start].segmentIndex;
        if (!seen.insert(index).second) return std::nullopt;

        Phrase phrase{.startMs = window.startMs(start)};
        std::size_t place = start;
        for (; place < window.tokens().size() && window.tokens()[place].segmentIndex == index; ++place) {
            const std::size_t previous = place == start ? place : place - 1;
            const bool isInOrder = window.startMs(place) >= window.startMs(previous) &&
                                   window.endMs(place) >= window.endMs(previous) &&
                                   window.endMs(place) >= window.startMs(place);
            if (!isInOrder) return std::nullopt;
            phrase.places.push_back(place);
        }
        phrase.endMs = window.endMs(place - 1);
        start = place;

        const auto text = Text::fromUtf8(window.utf8(phrase.places));
        const bool isInWindow =
            phrase.startMs >= window.chunk().windowStartMs && phrase.endMs <= window.chunk().windowEndMs;
        if (!text || !isInWindow || phrase.startMs >= phrase.endMs) return std::nullopt;
        if (phrase.startMs >= endMs_ || phrase.endMs <= startMs_) continue;
        phrase.text = Text::trimmed(*text);
        found.push_back(std::move(phrase));
    }
    return found;
}
