#include "Core/Protocols/SessionEventRecorder.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

constexpr quint64 start = 5'000'000'000;

struct Recording {
    std::atomic<quint64> now = start;
    std::shared_ptr<SessionClock> clock = std::make_shared<SessionClock>(
        SessionDescriptor{.monotonicOriginNanoseconds = start}, [this] { return now.load(); });
    SessionEventRecorder recorder{clock};
};

}  // namespace

TEST(SessionEventRecorder, PlacesEventsOnTheTimeLine) {
    Recording recording;
    EXPECT_TRUE(recording.recorder.snapshot().empty());

    recording.now = start + 2'999'600'000;
    const SessionEvent first =
        recording.recorder.record({.type = QStringLiteral("a"), .source = CaptureChannel::focus, .durationMs = 7});
    EXPECT_EQ(first.seq, 1);
    EXPECT_EQ(first.offsetMs, 2999);
    EXPECT_EQ(first.durationMs, 7);
    EXPECT_EQ(first.typeVersion, 1);
    EXPECT_FALSE(first.id.isNull());

    const SessionEvent earlier = recording.recorder.record({.type = QStringLiteral("b"), .occurredAtMs = 500});
    EXPECT_EQ(earlier.seq, 2);
    EXPECT_EQ(earlier.offsetMs, 500);
    EXPECT_EQ(recording.recorder.snapshot(), (std::vector{first, earlier}));

    EXPECT_EQ(recording.clock->offsetMilliseconds(start + 1'999'999), 1);
    EXPECT_EQ(recording.clock->offsetMilliseconds(start - 1), 0);
}

TEST(SessionEventRecorder, EventsOfManyThreadsKeepOneOrder) {
    Recording recording;
    {
        std::vector<std::jthread> producers;
        for (int producer = 0; producer < 8; ++producer) {
            producers.emplace_back([&] {
                for (int i = 0; i < 500; ++i) {
                    recording.now += 1'000'000;
                    recording.recorder.record({.type = QStringLiteral("t")});
                }
            });
        }
    }
    const std::vector<SessionEvent> events = recording.recorder.snapshot();
    ASSERT_EQ(events.size(), 4000);
    for (std::size_t i = 0; i < events.size(); ++i) {
        ASSERT_EQ(events[i].seq, static_cast<qint64>(i + 1));
        if (i > 0) ASSERT_LE(events[i - 1].offsetMs, events[i].offsetMs);
    }
}
