#include "Core/Async/AsyncAdmissionGate.h"
#include "Support/RunAsync.h"

#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;

TEST(AsyncAdmissionGateTest, ClosingKeepsNewWorkOutAndDrainingWaitsForTheRest) {
    AsyncAdmissionGate gate;
    EXPECT_FALSE(gate.tryEnter()) << "a new gate is closed";
    gate.endIngress();
    runAsync(gate.waitUntilDrained());

    gate.open();
    EXPECT_TRUE(gate.tryEnter());
    EXPECT_TRUE(gate.tryEnter());
    gate.close();
    EXPECT_FALSE(gate.tryEnter());

    std::vector<int> drained;
    AsyncScope scope;
    for (const int waiter : {1, 2, 3}) {
        scope.start([&, waiter]() -> Async<> {
            co_await gate.waitUntilDrained();
            drained.push_back(waiter);
        });
    }
    runPendingEvents();  // now they wait
    gate.endIngress();
    runPendingEvents();
    EXPECT_THAT(drained, ElementsAre());
    gate.endIngress();
    runPendingEvents();
    EXPECT_THAT(drained, ElementsAre(1, 2, 3));
}

TEST(AsyncAdmissionGateTest, DrainingMissesNoWorkOfOtherThreads) {
    AsyncAdmissionGate gate;
    gate.open();
    std::atomic<int> admitted = 0, ended = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            while (gate.tryEnter()) {
                ++admitted;
                std::this_thread::yield();
                ++ended;
                gate.endIngress();
            }
        });
    }
    waitUntil([&] { return admitted > 1000; });
    gate.close();
    runAsync(gate.waitUntilDrained());
    EXPECT_EQ(ended, admitted);
}
