#include "Capture/Transcription/SealedAudioFileReader.h"
#include "Core/Models/Transcription/FileTranscription.h"
#include "Platform/Media/AudioFileError.h"
#include "Platform/Media/AudioFileWriter.h"
#include "Platform/Media/SealAudioFile.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <numbers>

using Kind = FileTranscriptionError::Kind;

namespace {

/// Rises all the time, so that every moment of it can be told from the others.
float siren(double seconds) {
    return static_cast<float>(0.5 * std::sin(2 * std::numbers::pi * (1000 + 50 * seconds) * seconds));
}

QString recordSiren(const TemporaryFolder& folder, int sampleRate, int channelCount, double seconds) {
    const QString path = folder.path(QStringLiteral("%1.m4a").arg(sampleRate));
    AudioFileWriter file(path, sampleRate, channelCount);
    std::vector<float> samples;
    for (int i = 0; i < int(seconds * sampleRate); ++i) {
        samples.insert(samples.end(), static_cast<std::size_t>(channelCount), siren(double(i) / sampleRate));
    }
    file.write(samples);
    file.finish();
    sealAudioFile(path);
    return path;
}

FileTranscriptionChunk window(qint64 startMs, qint64 endMs) { return {.windowStartMs = startMs, .windowEndMs = endMs}; }

std::optional<Kind> failureOf(const SealedAudioFileReader& reader, const FileTranscriptionChunk& chunk) {
    try {
        reader.samples(chunk, {});
    } catch (const FileTranscriptionError& error) {
        return error.kind();
    }
    return std::nullopt;
}

}  // namespace

TEST(SealedAudioFileReader, FindsEveryMomentOfARecording) {
    const TemporaryFolder folder;
    for (const auto& [sampleRate, channelCount] : {std::pair(8000, 1), {16'000, 1}, {44'100, 2}, {48'000, 1}}) {
        const SealedAudioFileReader reader(recordSiren(folder, sampleRate, channelCount, 7.3));
        EXPECT_GE(reader.durationMs(), 7300);
        EXPECT_LE(reader.durationMs(), 7300 + 1 + 1024 * 1000 / sampleRate) << "one more packet of the encoder";

        for (const auto& [startMs, endMs] : {std::pair(0, 2000), {1, 1500}, {3333, 5500}, {6000, 7200}}) {
            SCOPED_TRACE(testing::Message() << sampleRate << " Hz from " << startMs);
            const std::vector<float> samples = reader.samples(window(startMs, endMs), {});
            ASSERT_EQ(samples.size(), 16 * (endMs - startMs));
            double difference = 0;
            for (std::size_t i = 0; i < samples.size(); ++i) {
                difference += std::pow(samples[i] - siren(startMs / 1000.0 + double(i) / 16'000), 2);
            }
            EXPECT_LT(std::sqrt(difference / double(samples.size())), 0.1) << "a shift by one sample gives more";
        }
    }
}

TEST(SealedAudioFileReader, EndsWithTheRecording) {
    const TemporaryFolder folder;
    const SealedAudioFileReader reader(recordSiren(folder, 48'000, 1, 3));
    const auto lastSecond = reader.samples(window(2000, 64'000), {});
    EXPECT_GE(lastSecond.size(), 16'000);
    EXPECT_LE(lastSecond.size(), 16 * static_cast<std::size_t>(reader.durationMs() - 2000));
    EXPECT_EQ(failureOf(reader, window(5000, 6000)), Kind::invalidInput);
    EXPECT_EQ(failureOf(reader, window(1000, 1000)), Kind::invalidInput);

    std::stop_source stop;
    stop.request_stop();
    EXPECT_THROW(reader.samples(window(0, 1000), stop.get_token()), CancelledError);
}

TEST(SealedAudioFileReader, RefusesWhatIsNoRecording) {
    const TemporaryFolder folder;
    EXPECT_THROW(SealedAudioFileReader(folder.path("missing.m4a")), AudioFileError);
    EXPECT_THROW(SealedAudioFileReader(folder.write("text.m4a", "no sound")), AudioFileError);

    const QString path = recordSiren(folder, 16'000, 1, 3);
    const SealedAudioFileReader reader(path);
    QByteArray content = folder.read("16000.m4a");
    const auto sound = content.indexOf("mdat") + 1000;
    content.replace(sound, 3000, QByteArray(3000, '\xFF'));
    folder.write("16000.m4a", content);
    EXPECT_EQ(failureOf(reader, window(0, 3000)), Kind::audioConversion);
}
