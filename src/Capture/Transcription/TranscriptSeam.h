#pragma once

#include "Capture/Transcription/HeardWindow.h"

#include <optional>

/// Where two neighbouring windows overlap, both have heard the same speech, and not always the same words. This decides
/// which window's words stay, so that nothing is missing and nothing is said twice.
class TranscriptSeam {
  public:
    TranscriptSeam(HeardWindow& left, HeardWindow& right);

    void resolve();

  private:
    using Places = HeardWindow::Places;

    /// The places of the words that both have heard: the first of one with the first of the other, and so on.
    struct Matches {
        Places left;
        Places right;
    };
    struct Phrase {
        Places places;
        QString text;
        qint64 startMs = 0;
        qint64 endMs = 0;

        qint64 durationMs() const { return endMs - startMs; }
    };

    /// When one window heard a phrase twice and the other once and longer, it was said twice.
    bool keepRepeatedPhrase();
    /// When both heard a phrase and only the candidate heard what was said after it, that stays too.
    bool keepFurtherSpeech(HeardWindow& reference, const Places& referenceMatches, HeardWindow& candidate,
                           const Places& candidateMatches) const;
    /// Of words that both have heard, one stays.
    void keepOneOfEach(const Matches& matches);

    Matches matches() const;
    Places overlapping(const HeardWindow& window) const;
    bool touches(const HeardWindow& window, std::size_t place) const;
    bool contains(const HeardWindow& window, std::size_t place) const;
    /// The engine's phrases that reach into the overlap; nothing when their times are in disorder.
    std::optional<std::vector<Phrase>> phrases(const HeardWindow& window) const;

    HeardWindow& left_;
    HeardWindow& right_;
    const qint64 startMs_;
    const qint64 endMs_;
};
