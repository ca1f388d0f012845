#include "Programs/SpeechPipe.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>
#include <pocketsphinx.h>
#include <sphinxbase/err.h>
#include <string_view>
#include <utility>

namespace {

struct Release {
    void operator()(cmd_ln_t* configuration) const { cmd_ln_free_r(configuration); }
    void operator()(ps_decoder_t* decoder) const { ps_free(decoder); }
};
using Decoder = std::unique_ptr<ps_decoder_t, Release>;

Decoder load(const std::string& folder, bool isLive) {
    err_set_logfp(nullptr);
    const std::string sounds = folder + "/en-us";
    const std::string phrases = folder + "/en-us.lm.bin";
    const std::string words = folder + "/cmudict-en-us.dict";
    // Silence is left in, or the times would leave it out. Live speech keeps its times without, and can't wait for the
    // second pass, which takes seconds after a long phrase. A trace of noise, the same each time, goes below the sound:
    // without it exact silence is heard as a word.
    // With sounds counting twice as much as by default, the confidence tells best what was misheard.
    const std::unique_ptr<cmd_ln_t, Release> configuration(
        cmd_ln_init(nullptr, ps_args(), true, "-hmm", sounds.c_str(), "-lm", phrases.c_str(), "-dict", words.c_str(),
                    "-remove_silence", isLive ? "yes" : "no", "-fwdflat", isLive ? "no" : "yes", "-dither", "yes",
                    "-seed", "1", "-ascale", "10", nullptr));
    return Decoder(configuration ? ps_init(configuration.get()) : nullptr);
}

std::vector<std::int16_t> wholeNumbers(const std::vector<float>& samples) {
    std::vector<std::int16_t> result(samples.size());
    std::transform(samples.begin(), samples.end(), result.begin(), [](float sample) {
        return static_cast<std::int16_t>(std::lround(std::clamp(sample, -1.0F, 1.0F) * 32767));
    });
    return result;
}

void check(int result) {
    if (result < 0) throw SpeechPipe::Failure{1};
}

/// What was heard, without silence and noises.
std::vector<SpeechPipe::Piece> wordsOf(ps_decoder_t* decoder) {
    constexpr std::int64_t unitMs = 10;
    std::vector<SpeechPipe::Piece> words;
    for (ps_seg_t* segment = ps_seg_iter(decoder); segment; segment = ps_seg_next(segment)) {
        const std::string word = ps_seg_word(segment);
        if (word.find_first_of("<[+") == 0) continue;
        int first = 0;
        int last = 0;
        ps_seg_frames(segment, &first, &last);
        const int probability = ps_seg_prob(segment, nullptr, nullptr, nullptr);
        words.push_back({.startMs = first * unitMs,
                         .endMs = (last + 1) * unitMs,
                         .confidence = std::clamp(logmath_exp(ps_get_logmath(decoder), probability), 0.0, 1.0),
                         .text = " " + word.substr(0, word.find('('))});  // "read(2)" is "read" pronounced as "red"
    }
    return words;
}

/// Gives every word the confidence of its phrase, on the scale of transcripts, where 0.75 parts good from poor.
///
/// The recogniser's own, which says little about a single word, parts them at 0.78 of its mean: of 150 known sentences
/// in three voices, it lay below that in one of eight that were heard to the letter, and in four of five that were
/// wrong by half.
void rate(SpeechPipe::Phrase& phrase) {
    constexpr double leastGood = 0.78;
    constexpr double leastGoodRating = 0.75;
    double sum = 0;
    double length = 0;
    for (const SpeechPipe::Piece& word : phrase.pieces) {
        sum += word.confidence * static_cast<double>(word.text.size());
        length += static_cast<double>(word.text.size());
    }
    for (SpeechPipe::Piece& word : phrase.pieces) word.confidence = sum / length * leastGoodRating / leastGood;
}

/// A pause of half a second ends a phrase.
std::vector<SpeechPipe::Phrase> phrasesOf(const std::vector<SpeechPipe::Piece>& words) {
    constexpr std::int64_t pauseMs = 500;
    std::vector<SpeechPipe::Phrase> phrases;
    for (const SpeechPipe::Piece& word : words) {
        if (phrases.empty() || word.startMs - phrases.back().endMs >= pauseMs) {
            phrases.push_back({.startMs = word.startMs});
        }
        phrases.back().endMs = word.endMs;
        phrases.back().pieces.push_back(word);
    }
    for (SpeechPipe::Phrase& phrase : phrases) rate(phrase);
    return phrases;
}

/// Hears speech while it is spoken, piece by piece. Half a second of silence ends a phrase.
class LiveSpeech {
  public:
    explicit LiveSpeech(ps_decoder_t* decoder) : decoder_(decoder) { ps_start_stream(decoder); }

    /// The phrase that is being spoken or has just ended. No sound means that the speech is over.
    std::vector<SpeechPipe::Phrase> hear(const std::vector<std::int16_t>& sound) {
        constexpr bool onlyListen = false;
        constexpr bool isWhole = false;
        if (!isInPhrase_) {
            check(ps_start_utt(decoder_));
            startMs_.reset();
        }
        check(ps_process_raw(decoder_, sound.data(), sound.size(), onlyListen, isWhole));
        const bool wasSpeaking = std::exchange(isSpeaking_, ps_get_in_speech(decoder_) != 0);
        isInPhrase_ = !sound.empty() && (isSpeaking_ || !wasSpeaking);
        if (!isInPhrase_) check(ps_end_utt(decoder_));

        const std::vector<SpeechPipe::Piece> words = wordsOf(decoder_);
        if (words.empty()) return {};
        // The beginning stays, whatever becomes of the first word: by it one knows the phrase again.
        if (!startMs_) startMs_ = words.front().startMs;
        return {{.startMs = *startMs_, .endMs = words.back().endMs, .isFinal = !isInPhrase_, .pieces = words}};
    }

  private:
    ps_decoder_t* decoder_;
    bool isInPhrase_ = false;  ///< or in the silence before it
    bool isSpeaking_ = false;
    std::optional<std::int64_t> startMs_;
};

}  // namespace

/// Recognises English speech with PocketSphinx: brivanta-sphinx FOLDER [--live], where FOLDER holds its English model
///
/// Each sound is a recording of its own; with --live it continues the one before it, and an empty one ends the speech.
///
/// A process of its own, because the library ends the process when it meets an error, and because only the end of a
/// process ends a computation at once.
int main(int argc, char** argv) {
    const bool isLive = argc == 3 && argv[2] == std::string_view("--live");
    if (argc != 2 && !isLive) return 2;
    SpeechPipe::endWithApplication();
    const Decoder decoder = load(argv[1], isLive);
    if (!decoder) return 3;

    if (isLive) {
        SpeechPipe::serve(
            [speech = LiveSpeech(decoder.get())](const std::string&, const std::vector<float>& samples) mutable {
                return speech.hear(wholeNumbers(samples));
            });
    }
    SpeechPipe::serve([&](const std::string&, const std::vector<float>& samples) {
        constexpr bool onlyListen = false;
        constexpr bool isWhole = true;
        const std::vector<std::int16_t> sound = wholeNumbers(samples);
        check(ps_start_utt(decoder.get()));
        check(ps_process_raw(decoder.get(), sound.data(), sound.size(), onlyListen, isWhole));
        check(ps_end_utt(decoder.get()));
        return phrasesOf(wordsOf(decoder.get()));
    });
}
