#include "Core/Protocols/SessionEventRecorder.h"
#include "Support/FakeClock.h"

#include <gtest/gtest.h>
#include <thread>

using namespace std::chrono_literals;

namespace {

/// Every look at it finds it one millisecond later.
class TickingClock final : public Clock {
  public:
    Date now() const override { return {}; }
    std::chrono::nanoseconds monotonic() const override { return ++ticks_ * 1ms; }
    std::chrono::nanoseconds sinceBoot() const override { return monotonic(); }
    Async<> sleep(std::chrono::nanoseconds) override { co_return; }

  private:
    mutable std::atomic<int> ticks_ = 0;
};

}  // namespace

TEST(SessionEventRecorder, PlacesEventsOnTheTimeLine) {
    FakeClock time;
    time.advance(5s);
    constexpr quint64 start = 5'000'000'000;
    const auto clock = std::make_shared<SessionClock>(SessionDescriptor{.monotonicOriginNanoseconds = start}, time);
    SessionEventRecorder recorder(clock);
    EXPECT_TRUE(recorder.snapshot().empty());

    time.advance(2'999'600us);
    const SessionEvent first =
        recorder.record({.type = QStringLiteral("a"), .source = CaptureChannel::focus, .durationMs = 7});
    EXPECT_EQ(first.seq, 1);
    EXPECT_EQ(first.offsetMs, 2999);
    EXPECT_EQ(first.durationMs, 7);
    EXPECT_EQ(first.typeVersion, 1);
    EXPECT_FALSE(first.id.isNull());

    const SessionEvent earlier = recorder.record({.type = QStringLiteral("b"), .occurredAtMs = 500});
    EXPECT_EQ(earlier.seq, 2);
    EXPECT_EQ(earlier.offsetMs, 500);
    EXPECT_EQ(recorder.snapshot(), (std::vector{first, earlier}));

    EXPECT_EQ(clock->offsetMilliseconds(start + 1'999'999), 1);
    EXPECT_EQ(clock->offsetMilliseconds(start - 1), 0);
}

TEST(SessionEventRecorder, EventsOfManyThreadsKeepOneOrder) {
    const TickingClock time;
    SessionEventRecorder recorder(std::make_shared<SessionClock>(SessionDescriptor(), time));
    {
        std::vector<std::jthread> producers;
        for (int producer = 0; producer < 8; ++producer) {
            producers.emplace_back([&] {
                for (int i = 0; i < 500; ++i) recorder.record({.type = QStringLiteral("t")});
            });
        }
    }
    const std::vector<SessionEvent> events = recorder.snapshot();
    ASSERT_EQ(events.size(), 4000);
    for (std::size_t i = 0; i < events.size(); ++i) {
        ASSERT_EQ(events[i].seq, static_cast<qint64>(i + 1));
        ASSERT_EQ(events[i].offsetMs, events[i].seq);
    }
}
