#include "Capture/Transcription/FileTranscriptionDigitalSilence.h"

#include <gtest/gtest.h>
#include <limits>

using FileTranscriptionDigitalSilence::Range;
using FileTranscriptionDigitalSilence::speechRanges;

namespace {

/// Sound and silence in turn, beginning with sound.
std::vector<float> sound(std::initializer_list<std::size_t> lengths) {
    std::vector<float> samples;
    float value = 0.1F;
    for (const std::size_t length : lengths) {
        samples.insert(samples.end(), length, value);
        value = 0.1F - value;
    }
    return samples;
}

}  // namespace

TEST(FileTranscriptionDigitalSilence, LeavesOutLongSilence) {
    struct Case {
        const char* name;
        std::vector<float> samples;
        std::vector<Range> speech;
    };
    const std::vector<Case> cases{
        {"nothing", {}, {}},
        {"almost a second of silence", sound({0, 15'999}), {{0, 15'999}}},
        {"a second of silence", sound({0, 16'000}), {}},
        {"a pause", sound({16'000, 32'000, 16'000}), {{0, 19'200}, {44'800, 64'000}}},
        {"a pause that starts within a frame", sound({100, 16'000, 220}), {{0, 16'320}}},
        {"silence around", sound({0, 16'000, 320, 16'000}), {{12'800, 19'520}}},
    };
    for (const Case& test : cases) {
        EXPECT_EQ(speechRanges(test.samples), test.speech) << test.name;
    }
}

TEST(FileTranscriptionDigitalSilence, HearsTheFaintestSound) {
    for (const float value : {2e-5F, -2e-5F, std::numeric_limits<float>::quiet_NaN()}) {
        std::vector<float> samples = sound({0, 33'000});
        samples[16'100] = value;
        EXPECT_EQ(speechRanges(samples), (std::vector<Range>{{12'800, 19'520}})) << value;
    }
}
