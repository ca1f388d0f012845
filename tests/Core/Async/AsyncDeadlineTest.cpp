#include "Core/Async/AsyncDeadline.h"
#include "Support/FakeClock.h"
#include "Support/RunAsync.h"

#include <QSemaphore>

#include <gmock/gmock.h>

using namespace std::chrono_literals;

namespace {

class AsyncDeadlineTest : public testing::Test {
  protected:
    /// Takes this long and gives 5, or fails.
    Async<int> work(std::chrono::milliseconds duration, bool fails = false) {
        co_await clock.sleep(duration);
        if (fails) throw Error(QStringLiteral("refused"));
        ++finished;
        co_return 5;
    }

    static std::string textOf(AsyncDeadlineOutcome<int> outcome) {
        if (outcome.isTimedOut()) return "timed out";
        try {
            return std::to_string(outcome.take());
        } catch (const Error& error) {
            return error.what();
        }
    }

    FakeClock clock;
    int finished = 0;
};

}  // namespace

TEST_F(AsyncDeadlineTest, TheFirstOfResultAndTimeOutDecides) {
    struct Case {
        qint64 timeoutMs;
        std::chrono::milliseconds duration;
        bool fails;
        std::string outcome;
        std::chrono::milliseconds decidedAfter;
    };
    const Case cases[] = {
        {1000, 10ms, false, "5", 10ms},
        {1000, 10ms, true, "refused", 10ms},
        {1000, 5s, false, "timed out", 1000ms},
        {1000, 5s, true, "timed out", 1000ms},
        {0, 50ms, false, "timed out", 1ms},
        {-7, 50ms, false, "timed out", 1ms},
        {std::numeric_limits<qint64>::max(), 24h, false, "5", 24h},
    };
    for (const Case& expected : cases) {
        AsyncScope scope;
        std::string outcome;
        scope.start([&]() -> Async<> {
            outcome =
                textOf(co_await AsyncDeadline::run(clock, expected.timeoutMs, work(expected.duration, expected.fails)));
        });
        clock.advance(expected.decidedAfter - 1us);
        EXPECT_EQ(outcome, "");
        clock.advance(1us);
        EXPECT_EQ(outcome, expected.outcome) << "limit " << expected.timeoutMs;
    }
    clock.advance(10s);
    EXPECT_EQ(finished, 2) << "work went on after its time-out";
}

TEST_F(AsyncDeadlineTest, WorkThatItsOwnerStartedGoesOnAfterTheTimeOut) {
    AsyncScope owner, caller;
    std::string outcome;
    caller.start([&]() -> Async<> { outcome = textOf(co_await AsyncDeadline::run(clock, 1000, owner.run(work(5s)))); });
    clock.advance(1s);
    EXPECT_EQ(outcome, "timed out");
    clock.advance(4s);
    EXPECT_EQ(finished, 1);
}

TEST_F(AsyncDeadlineTest, EveryValueIsDeliveredOrHandedOverOnce) {
    enum class Ending { inTime, timeOut, callerGone };
    for (const Ending ending : {Ending::inTime, Ending::timeOut, Ending::callerGone}) {
        const auto began = std::make_shared<QSemaphore>();
        const auto mayReturn = std::make_shared<QSemaphore>();
        const auto late = std::make_shared<QSemaphore>();
        std::string outcome;
        AsyncScope scope;
        scope.start([&]() -> Async<> {
            outcome = textOf(co_await AsyncDeadline::runDetached(
                clock, 100,
                [began, mayReturn](std::stop_token) {
                    began->release();
                    mayReturn->acquire();
                    return 5;
                },
                [late](int value) { late->release(value); }));
        });
        runPendingEvents();
        ASSERT_TRUE(began->tryAcquire(1, 30'000));
        if (ending == Ending::timeOut) clock.advance(100ms);
        if (ending == Ending::callerGone) scope.endAll();
        mayReturn->release();
        runAsync(scope.finished());

        if (ending == Ending::inTime) {
            EXPECT_EQ(outcome, "5");
            EXPECT_FALSE(late->tryAcquire());
        } else {
            EXPECT_EQ(outcome, ending == Ending::timeOut ? "timed out" : "");
            EXPECT_TRUE(late->tryAcquire(5, 30'000));
        }
    }
}

/// The caller goes while the value is on its way.
TEST_F(AsyncDeadlineTest, NoValueIsLostInARace) {
    std::atomic<int> produced = 0, handedOver = 0;
    int received = 0;
    for (int round = 0; round < 500; ++round) {
        AsyncScope scope;
        scope.start([&]() -> Async<> {
            auto outcome = co_await AsyncDeadline::runDetached(
                clock, 100, [&produced](std::stop_token) { return ++produced; }, [&handedOver](int) { ++handedOver; });
            if (outcome.isSuccess()) ++received;
        });
        runPendingEvents();
        std::this_thread::sleep_for(std::chrono::microseconds(round % 100));
        if (round % 2 == 0) runPendingEvents();
    }
    EXPECT_EQ(endBackgroundWork(1), 1);
    EXPECT_GT(produced, 0);
    EXPECT_EQ(received + handedOver, produced);
}
