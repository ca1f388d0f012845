#include "Core/Files/FileStatus.h"
#include "Platform/Media/AudioFileError.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/Sound.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <numbers>

namespace {

/// A tone that swells in an irregular rhythm, so that every moment of it can be told from the others.
PcmBuffer swellingTone(int sampleRate, int channelCount, double seconds) {
    PcmBuffer sound{.sampleRate = sampleRate, .channelCount = channelCount};
    for (int i = 0; i < int(seconds * sampleRate); ++i) {
        const double time = double(i) / sampleRate;
        const double loudness = 0.4 + 0.3 * std::sin(time * time * 5);
        for (int channel = 0; channel < channelCount; ++channel) {
            const double tone = std::sin(2 * std::numbers::pi * 440 * (channel + 1) * time);
            sound.samples.push_back(static_cast<float>(loudness * tone));
        }
    }
    return sound;
}

void write(const PcmBuffer& sound, AudioFileWriter& file) {
    // Pieces that have nothing to do with the encoder's.
    const std::span<const float> samples(sound.samples);
    const std::size_t piece = 700 * static_cast<std::size_t>(sound.channelCount);
    for (std::size_t i = 0; i < samples.size(); i += piece) {
        file.write(samples.subspan(i, std::min(piece, samples.size() - i)));
    }
}

/// How far the two sounds are apart, in relation to how loud they are.
double difference(const PcmBuffer& played, const PcmBuffer& written) {
    double difference = 0, loudness = 0;
    for (std::size_t i = 0; i < written.samples.size(); ++i) {
        difference += std::pow(played.samples.at(i) - written.samples[i], 2);
        loudness += std::pow(written.samples[i], 2);
    }
    return std::sqrt(difference / loudness);
}

}  // namespace

TEST(AudioFileWriter, KeepsEverySampleInItsPlace) {
    const TemporaryFolder folder;
    for (const auto& [sampleRate, channelCount] : {std::pair(8000, 1), {16'000, 1}, {44'100, 2}, {48'000, 1}}) {
        SCOPED_TRACE(sampleRate);
        const QString path = folder.path(QString::number(sampleRate) + QStringLiteral(".m4a"));
        PcmBuffer sound = swellingTone(sampleRate, channelCount, 3.3);
        sound.samples[5000] = std::numeric_limits<float>::quiet_NaN();
        AudioFileWriter file(path, sampleRate, channelCount);
        write(sound, file);
        sound.samples[5000] = 0;
        file.finish();
        sealAudioFile(path);

        const PcmBuffer played = playedSound(path);
        EXPECT_EQ(played.sampleRate, sampleRate);
        EXPECT_EQ(played.channelCount, channelCount);
        const auto padding = std::ssize(played.samples) - std::ssize(sound.samples);
        ASSERT_GE(padding, 0);
        EXPECT_LT(padding, 1024 * channelCount) << "no more than the encoder needs for its last packet";
        EXPECT_LT(difference(played, sound), 0.2) << "a shift by a few samples gives more";
    }
}

TEST(AudioFileWriter, LeavesWhatItHadWhenTheProgramIsKilled) {
    const TemporaryFolder folder;
    const PcmBuffer sound = swellingTone(16'000, 1, 6.5);
    AudioFileWriter file(folder.path("running.m4a"), 16'000, 1);
    write(sound, file);
    const QByteArray content = folder.read("running.m4a");

    // It may even have been writing the last piece.
    for (qsizetype size = content.size(); size > content.lastIndexOf("moof"); size -= 300) {
        SCOPED_TRACE(size);
        const QString path = folder.write("killed.m4a", content.first(size));
        sealAudioFile(path);
        const PcmBuffer played = playedSound(path);
        EXPECT_GT(played.duration(), std::chrono::milliseconds(size == content.size() ? 5400 : 4400));
        PcmBuffer beginning = sound;
        beginning.samples.resize(std::min(played.samples.size(), sound.samples.size()));
        EXPECT_LT(difference(played, beginning), 0.2);
    }
}

TEST(SealAudioFile, TouchesNothingElse) {
    const TemporaryFolder folder;
    const QString path = folder.path("ordinary.m4a");
    {
        AudioFileWriter file(path, 16'000, 1);
        write(swellingTone(16'000, 1, 1.5), file);
        file.finish();
    }
    sealAudioFile(path);
    const auto sealed = Files::identity(path);
    sealAudioFile(path);
    EXPECT_EQ(Files::identity(path), sealed) << "it is an ordinary file already";

    for (const QByteArray& content : {QByteArray(), QByteArray("no sound"), folder.read("ordinary.m4a").first(100)}) {
        const QString other = folder.write("other.m4a", content);
        EXPECT_THROW(sealAudioFile(other), AudioFileError);
        EXPECT_EQ(folder.read("other.m4a"), content);
    }
}
