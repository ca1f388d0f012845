#include "Programs/SpeechPipe.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <pocketsphinx.h>
#include <sphinxbase/err.h>

namespace {

struct Release {
    void operator()(cmd_ln_t* configuration) const { cmd_ln_free_r(configuration); }
    void operator()(ps_decoder_t* decoder) const { ps_free(decoder); }
};
using Decoder = std::unique_ptr<ps_decoder_t, Release>;

Decoder load(const std::string& folder) {
    err_set_logfp(nullptr);
    const std::string sounds = folder + "/en-us";
    const std::string phrases = folder + "/en-us.lm.bin";
    const std::string words = folder + "/cmudict-en-us.dict";
    // Silence is left in, or the times would leave it out.
    const std::unique_ptr<cmd_ln_t, Release> configuration(cmd_ln_init(nullptr, ps_args(), true, "-hmm", sounds.c_str(),
                                                                       "-lm", phrases.c_str(), "-dict", words.c_str(),
                                                                       "-remove_silence", "no", nullptr));
    return Decoder(configuration ? ps_init(configuration.get()) : nullptr);
}

std::vector<std::int16_t> wholeNumbers(const std::vector<float>& samples) {
    std::vector<std::int16_t> result(samples.size());
    std::transform(samples.begin(), samples.end(), result.begin(), [](float sample) {
        return static_cast<std::int16_t>(std::lround(std::clamp(sample, -1.0F, 1.0F) * 32767));
    });
    return result;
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
    return phrases;
}

}  // namespace

/// Recognises English speech with PocketSphinx: brivanta-sphinx FOLDER, where FOLDER holds its English model
///
/// A process of its own, because the library ends the process when it meets an error, and because only the end of a
/// process ends a computation at once.
int main(int argc, char** argv) {
    if (argc != 2) return 2;
    SpeechPipe::endWithApplication();
    const Decoder decoder = load(argv[1]);
    if (!decoder) return 3;

    SpeechPipe::serve([&](const std::string&, const std::vector<float>& samples) {
        constexpr bool onlyListen = false;
        constexpr bool isWhole = true;
        const std::vector<std::int16_t> sound = wholeNumbers(samples);
        if (ps_start_utt(decoder.get()) < 0 ||
            ps_process_raw(decoder.get(), sound.data(), sound.size(), onlyListen, isWhole) < 0 ||
            ps_end_utt(decoder.get()) < 0) {
            throw SpeechPipe::Failure{1};
        }
        return phrasesOf(wordsOf(decoder.get()));
    });
}
