#include "Core/Async/NextSignal.h"
#include "Core/Async/Promise.h"
#include "Support/RunAsync.h"

#include <QThread>

#include <gmock/gmock.h>
#include <thread>

TEST(PromiseTest, AnyThreadResolvesItAndTheWaiterGoesOnInItsOwn) {
    std::jthread other;
    const auto answer = runAsync([&]() -> Async<std::pair<int, QThread*>> {
        Promise<int> promise;
        Async<int> future = promise.future();
        other = std::jthread([promise = std::move(promise)] { promise.resolve(7); });
        const int value = co_await std::move(future);
        co_return std::pair(value, QThread::currentThread());
    });
    EXPECT_EQ(answer, std::pair(7, QThread::currentThread()));
}

TEST(PromiseTest, TheFirstResultCounts) {
    const Promise<int> promise;
    promise.resolve(1);
    promise.resolve(2);
    promise.fail(std::make_exception_ptr(CancelledError()));
    EXPECT_EQ(runAsync(promise.future()), 1);
}

TEST(PromiseTest, TheWaitEndsWithTheLastCopy) {
    auto promise = std::make_unique<Promise<>>();
    auto copy = std::make_unique<Promise<>>(*promise);
    Async<> future = promise->future();
    AsyncScope scope;
    bool isCancelled = false;
    scope.start([&]() -> Async<> {
        try {
            co_await std::move(future);
        } catch (const CancelledError&) {
            isCancelled = true;
        }
    });
    promise.reset();
    runPendingEvents();
    EXPECT_FALSE(isCancelled);
    copy.reset();
    runPendingEvents();
    EXPECT_TRUE(isCancelled);
}

TEST(PromiseTest, ASignalIsAwaitedUntilItsSenderGoes) {
    auto sender = std::make_unique<QObject>();
    Async<> renamed = nextSignal(*sender, &QObject::objectNameChanged);
    sender->setObjectName(QStringLiteral("new"));
    runAsync(std::move(renamed));

    Async<> neverRenamed = nextSignal(*sender, &QObject::objectNameChanged);
    AsyncScope scope;
    Async<> waiting = scope.run(std::move(neverRenamed));
    runPendingEvents();
    sender.reset();
    EXPECT_THROW(runAsync(std::move(waiting)), CancelledError);
}

/// Waits that end while other threads resolve them: nothing may resume late or be touched after it was freed.
TEST(PromiseTest, WaitsMayEndWhileOtherThreadsResolveThem) {
    int delivered = 0;
    for (int round = 0; round < 300; ++round) {
        AsyncScope scope;
        std::vector<Promise<int>> promises(20);
        for (const Promise<int>& promise : promises) {
            scope.start([&delivered, future = promise.future()]() mutable -> Async<> {
                delivered += co_await std::move(future);
            });
        }
        std::jthread other([promises = std::move(promises)] {
            for (const Promise<int>& promise : promises) promise.resolve(1);
        });
        if (round % 3 == 0) runPendingEvents();
        if (round % 3 == 1) runAsync(scope.finished());
    }
    EXPECT_GE(delivered, 100 * 20);
}
