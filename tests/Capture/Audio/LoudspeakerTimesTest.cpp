#include "Capture/Audio/LoudspeakerTimes.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;
using std::chrono::milliseconds;
using Kind = LoudspeakerTimes::Change::Kind;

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

/// From when to when each sound counts.
struct Heard {
    std::vector<Time> speech;
    std::vector<Time> signals;

    bool operator==(const Heard&) const = default;
};

/// Hears pieces of a twentieth of a second.
Heard heardIn(const std::vector<Piece>& pieces) {
    constexpr auto step = 50ms;
    LoudspeakerTimes times;
    LoudspeakerTimes::Moment now{};
    Heard heard;
    const auto hear = [&](milliseconds duration, bool haveSounded) {
        for (; duration > 0ms; duration -= step, now += step) {
            for (const auto& [kind, moment, duration] : times.take(now, now + step, haveSounded)) {
                const auto time = std::chrono::duration_cast<milliseconds>(moment.time_since_epoch());
                if (kind == Kind::signal) {
                    heard.signals.push_back({time, time + std::chrono::duration_cast<milliseconds>(*duration)});
                } else if (kind == Kind::started) {
                    heard.speech.push_back({time, milliseconds::max()});
                } else {
                    EXPECT_EQ(heard.speech.back().end, milliseconds::max());
                    heard.speech.back().end = time;
                }
            }
        }
    };
    for (const Piece& piece : pieces) {
        hear(piece.sound, true);
        hear(piece.silence, false);
    }
    return heard;
}

}  // namespace

TEST(LoudspeakerTimesTest, TellsSpeechFromSignals) {
    constexpr auto goingOn = milliseconds::max();
    const struct {
        const char* name;
        std::vector<Piece> pieces;
        Heard heard;
    } cases[] = {
        {"a signal now and then",
         {{1s, 61s}, {800ms, 61s}, {1s, 3s}},
         {{}, {{0ms, 1500ms}, {62s, 63'300ms}, {123'800ms, 125'300ms}}}},
        {"two short ones", {{400ms, 10s}, {400ms, 3s}}, {{}, {{0ms, 900ms}, {10'400ms, 11'300ms}}}},
        {"speech with a pause", {{900ms, 1500ms}, {900ms, 3s}}, {{{0ms, 3800ms}}, {}}},
        {"speech that goes on", {{2s, 1s}}, {{{0ms, goingOn}}, {}}},
        {"a sentence in short phrases",
         {{700ms, 2500ms}, {700ms, 5s}, {300ms, 3s}},
         {{{0ms, 1200ms}, {3200ms, 4400ms}, {8900ms, 9700ms}}, {{0ms, 1200ms}}}},
        {"phrases that are far apart",
         {{900ms, 50s}, {900ms, 3s}},
         {{{0ms, 1400ms}, {50'900ms, 52'300ms}}, {{0ms, 1400ms}}}},
        {"one more word after speech",
         {{5s, 4s}, {500ms, 3s}, {0ms, 61s}, {500ms, 3s}},
         {{{0ms, 5500ms}, {9s, 10s}}, {{73'500ms, 74'500ms}}}},
    };
    for (const auto& [name, pieces, heard] : cases) EXPECT_EQ(heardIn(pieces), heard) << name;
}
