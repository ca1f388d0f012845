#include "Core/Async/Background.h"
#include "Core/Async/UntilStopped.h"
#include "Support/RunAsync.h"

#include <QSemaphore>
#include <QThread>

#include <gmock/gmock.h>

using namespace std::chrono_literals;

namespace {

/// A function that runs until it is asked to stop, and tells when it began and ended.
struct Obedient {
    std::shared_ptr<QSemaphore> began = std::make_shared<QSemaphore>();
    std::shared_ptr<QSemaphore> ended = std::make_shared<QSemaphore>();

    int operator()(std::stop_token stop) const {
        began->release();
        while (!stop.stop_requested()) std::this_thread::sleep_for(1ms);
        ended->release();
        throw CancelledError();
    }
};

}  // namespace

TEST(BackgroundTest, GivesTheValueOrTheExceptionOnTheWaitingThread) {
    QThread* const here = QThread::currentThread();
    runAsync([here]() -> Async<> {
        QThread* const worker = co_await inBackground([](std::stop_token) { return QThread::currentThread(); });
        EXPECT_NE(worker, here);
        EXPECT_EQ(QThread::currentThread(), here);
    });
    EXPECT_THROW(runAsync(inBackground([](std::stop_token) { throw Error(QStringLiteral("unreadable")); })), Error);
}

TEST(BackgroundTest, WhatTheFunctionOwnedIsFreeWhenTheResultComes) {
    const auto owned = std::make_shared<int>(5);
    EXPECT_EQ(runAsync(inBackground([owned](std::stop_token) { return *owned; })), 5);
    EXPECT_EQ(owned.use_count(), 1);
}

TEST(BackgroundTest, CancellingWaitsForTheFunctionToEnd) {
    const Obedient function;
    std::stop_source cancel;
    AsyncScope scope;
    Async<int> result = scope.run(inBackground(function, cancel.get_token()));
    runPendingEvents();
    ASSERT_TRUE(function.began->tryAcquire(1, 30'000));
    cancel.request_stop();
    EXPECT_THROW(runAsync(std::move(result)), CancelledError);
    EXPECT_TRUE(function.ended->tryAcquire());

    EXPECT_THROW(runAsync(inBackground(function, cancel.get_token())), CancelledError);
    EXPECT_FALSE(function.began->tryAcquire()) << "it began although it was cancelled before";
}

TEST(BackgroundTest, TheEndOfTheWaiterStopsTheFunction) {
    const Obedient function;
    AsyncScope scope;
    std::stop_source cancel;
    scope.start([&]() -> Async<> { co_await inBackground(function); });
    Async<int> stopped = scope.run(untilStopped(cancel.get_token(), inBackground(function)));
    runPendingEvents();
    ASSERT_TRUE(function.began->tryAcquire(2, 30'000));
    cancel.request_stop();
    EXPECT_THROW(runAsync(std::move(stopped)), CancelledError);
    scope.endAll();
    EXPECT_TRUE(function.ended->tryAcquire(2, 30'000));
}

TEST(BackgroundTest, TenThousandShortFunctionsSideBySide) {
    std::atomic<int> calls = 0;
    AsyncScope scope;
    int sum = 0;
    for (int i = 0; i < 10'000; ++i) {
        scope.start(
            [&]() -> Async<> { sum += co_await inBackground([&calls](std::stop_token) { return ++calls, 1; }); });
    }
    runAsync(scope.finished());
    EXPECT_EQ(sum, 10'000);
    EXPECT_EQ(calls, 10'000);
}

TEST(BackgroundDeathTest, AHangingFunctionDoesNotKeepTheProcess) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto quitWhileOneHangs = [] {
        AsyncScope scope;
        const auto began = std::make_shared<QSemaphore>();
        scope.start([&]() -> Async<> {
            co_await inBackground([began](std::stop_token) {
                began->release();
                std::this_thread::sleep_for(24h);
            });
        });
        runPendingEvents();
        began->acquire();
        scope.endAll();
        std::exit(endBackgroundWork(7, 20ms) + 1);  // not reached: the process has ended with 7
    };
    EXPECT_EXIT(quitWhileOneHangs(), testing::ExitedWithCode(7), "");
}
