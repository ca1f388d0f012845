#include "Capture/Transcription/CondensedSound.h"
#include "Support/SpeechModels.h"

namespace {

/// Two seconds of sound, `pauseSeconds` of nothing, two seconds of sound.
CondensedSound withPause(double pauseSeconds) {
    std::vector<float> samples = noise(2);
    samples.resize(samples.size() + static_cast<std::size_t>(pauseSeconds * 16'000));
    std::ranges::copy(noise(2), std::back_inserter(samples));
    return CondensedSound(samples);
}

struct Heard {
    qint64 startMs;
    qint64 endMs;
    QByteArray text;
    qint64 phrase;
};

/// "phrase: start-end text" for each token.
std::string putBack(const CondensedSound& sound, const std::vector<Heard>& heard) {
    std::vector<FileTranscriptionToken> tokens;
    for (const Heard& token : heard) {
        tokens.push_back(
            {.startMs = token.startMs, .endMs = token.endMs, .utf8 = token.text, .segmentIndex = token.phrase});
    }
    QStringList texts;
    for (const FileTranscriptionToken& token : sound.putBack(tokens)) {
        texts += QStringLiteral("%1: %2-%3").arg(token.segmentIndex).arg(token.startMs).arg(token.endMs) +
                 QString::fromUtf8(token.utf8);
    }
    return texts.join(u" | ").toStdString();
}

}  // namespace

TEST(CondensedSound, HasShortPausesOnly) {
    EXPECT_EQ(withPause(0.9).samples().size(), 4.9 * 16'000) << "no silence worth cutting";
    EXPECT_EQ(withPause(10).samples().size(), 4.4 * 16'000);
    EXPECT_TRUE(CondensedSound(std::vector<float>(160'000)).samples().empty());
}

TEST(CondensedSound, PutsWordsBackToWhereTheyWereSaid) {
    // The second stretch begins at 2.2 s and lacks the 9.6 s before it.
    const CondensedSound sound = withPause(10);
    EXPECT_EQ(putBack(sound, {{0, 1900, " One", 0}, {2400, 3000, " two", 1}}), "0: 0-1900 One | 1: 12000-12600 two");
    EXPECT_EQ(putBack(sound, {{0, 1900, " One", 0}, {2400, 3000, " two", 0}, {3000, 3500, " Three", 1}}),
              "0: 0-1900 One | 1: 12000-12600 two | 2: 12600-13100 Three")
        << "no phrase lasts over a silence";
    EXPECT_EQ(putBack(sound, {{1000, 2300, " one", 0}, {2300, 2300, ".", 0}, {2100, 3000, " Two", 1}}),
              "0: 1000-2200 one | 0: 2200-2200. | 1: 11800-12600 Two")
        << "times that reach into the pause";
    EXPECT_EQ(putBack(withPause(0), {{0, 4000, " all", 0}}), "0: 0-4000 all");
}
