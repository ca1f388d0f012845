#include "Capture/Audio/LoudspeakerTimes.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace {

struct Piece {
    milliseconds sound;
    milliseconds silence;
};

struct Time {
    milliseconds start;
    milliseconds end;

    bool operator==(const Time&) const = default;
};

/// From when to when each sound counts, heard in pieces of a twentieth of a second.
std::vector<Time> countedIn(const std::vector<Piece>& pieces) {
    constexpr auto step = 50ms;
    LoudspeakerTimes times;
    LoudspeakerTimes::Moment now{};
    std::vector<Time> counted;
    const auto hear = [&](milliseconds duration, bool haveSounded) {
        for (; duration > 0ms; duration -= step, now += step) {
            for (const auto& [arePlaying, moment] : times.take(now, now + step, haveSounded)) {
                const auto time = std::chrono::duration_cast<milliseconds>(moment.time_since_epoch());
                if (arePlaying) {
                    counted.push_back({time, milliseconds::max()});
                } else {
                    EXPECT_EQ(counted.back().end, milliseconds::max());
                    counted.back().end = time;
                }
            }
        }
    };
    for (const Piece& piece : pieces) {
        hear(piece.sound, true);
        hear(piece.silence, false);
    }
    return counted;
}

}  // namespace

TEST(LoudspeakerTimesTest, TellsSpeechFromSignals) {
    constexpr auto goingOn = milliseconds::max();
    const struct {
        const char* name;
        std::vector<Piece> pieces;
        std::vector<Time> counted;
    } cases[] = {
        {"a signal now and then", {{1s, 61s}, {800ms, 61s}, {1s, 3s}}, {}},
        {"two short ones", {{400ms, 10s}, {400ms, 3s}}, {}},
        {"speech with a pause", {{900ms, 1500ms}, {900ms, 3s}}, {{0ms, 3800ms}}},
        {"speech that goes on", {{2s, 1s}}, {{0ms, goingOn}}},
        {"a sentence in short phrases",
         {{700ms, 2500ms}, {700ms, 5s}, {300ms, 3s}},
         {{0ms, 1200ms}, {3200ms, 4400ms}, {8900ms, 9700ms}}},
        {"phrases that are far apart", {{900ms, 50s}, {900ms, 3s}}, {{0ms, 1400ms}, {50'900ms, 52'300ms}}},
        {"one more word after speech", {{5s, 4s}, {500ms, 3s}, {0ms, 61s}, {500ms, 3s}}, {{0ms, 5500ms}, {9s, 10s}}},
    };
    for (const auto& [name, pieces, counted] : cases) EXPECT_EQ(countedIn(pieces), counted) << name;
}
