#include "Core/Async/AsyncScope.h"
#include "Core/ErrorReport.h"
#include "Support/RunAsync.h"

#include <QScopeGuard>

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

/// An owner as the application has them: its coroutines use its members, and it may be deleted at any time.
class Owner : public QObject {
  public:
    explicit Owner(std::vector<std::string>& log) : log_(log) {}

    void begin() {
        work_.start(outer());
        log_.push_back("begun");
    }
    void beginSuicide() { work_.start(suicide()); }
    Async<int> request() { return work_.run(answer()); }
    Async<std::vector<int>> numbers() { co_return numbers_; }

    Promise<> step;

  private:
    Async<> outer() {
        const auto left = qScopeGuard([this] { log_.push_back(name_ + " left outer"); });
        co_await inner();
        log_.push_back("outer went on");
    }
    Async<> inner() {
        const auto left = qScopeGuard([this] { log_.push_back(name_ + " left inner"); });
        log_.push_back("inner waits");
        co_await step.future();
        log_.push_back("inner went on");
    }
    Async<> suicide() {
        std::vector<std::string>& log = log_;
        const auto left = qScopeGuard([&log] { log.push_back("left"); });
        delete this;
        log.push_back("still running");
        co_await Promise<>().future();
        log.push_back("went on");
    }
    Async<int> answer() {
        co_await step.future();
        co_return 42;
    }

    std::vector<std::string>& log_;
    std::string name_ = "owner";
    std::vector<int> numbers_{1, 2, 3};
    AsyncScope work_;
};

class AsyncScopeTest : public testing::Test {
  protected:
    std::vector<std::string> log;
    std::unique_ptr<Owner> owner = std::make_unique<Owner>(log);
};

Async<> fail(std::exception_ptr error) {
    std::rethrow_exception(error);
    co_return;
}

}  // namespace

TEST_F(AsyncScopeTest, WorkStartsAfterTheCurrentCodeAndRunsToItsEnd) {
    owner->begin();
    runPendingEvents();
    owner->step.resolve();
    runPendingEvents();
    EXPECT_THAT(log, ElementsAre("begun", "inner waits", "inner went on", "owner left inner", "outer went on",
                                 "owner left outer"));
}

TEST_F(AsyncScopeTest, DeletingTheOwnerEndsItsWorkWhileItsMembersStand) {
    const Promise<> step = owner->step;
    owner->begin();
    runPendingEvents();
    step.resolve();  // the wake-up is on its way
    owner.reset();
    runPendingEvents();
    EXPECT_THAT(log, ElementsAre("begun", "inner waits", "owner left inner", "owner left outer"));
}

TEST_F(AsyncScopeTest, WorkThatDeletesItsOwnerStopsAtItsNextWait) {
    owner.release()->beginSuicide();
    runPendingEvents();
    EXPECT_THAT(log, ElementsAre("still running", "left"));
}

TEST_F(AsyncScopeTest, ARequestOfAnotherObjectEndsWithThatObject) {
    Async<int> answered = owner->request();
    owner->step.resolve();
    EXPECT_EQ(runAsync(std::move(answered)), 42);

    owner = std::make_unique<Owner>(log);
    Async<int> unanswered = owner->request();
    runPendingEvents();
    owner.reset();
    EXPECT_THROW(runAsync(std::move(unanswered)), CancelledError);
}

TEST_F(AsyncScopeTest, ReturningAMemberLeavesItInPlace) {
    EXPECT_THAT(runAsync(owner->numbers()), ElementsAre(1, 2, 3));
    EXPECT_THAT(runAsync(owner->numbers()), ElementsAre(1, 2, 3));
}

TEST_F(AsyncScopeTest, ErrorsThatNobodyAwaitsAreReportedButCancellingIsNot) {
    installErrorReporter([this](const std::exception_ptr& error) { log.push_back(messageOf(error).toStdString()); });
    const auto restore = qScopeGuard([] { installErrorReporter({}); });
    AsyncScope scope;
    scope.start(fail(std::make_exception_ptr(Error(QStringLiteral("disk full")))));
    scope.start(fail(std::make_exception_ptr(CancelledError())));
    runAsync(scope.finished());
    EXPECT_THAT(log, ElementsAre("disk full"));
}

TEST_F(AsyncScopeTest, FinishedWaitsForAllWorkOfTheScope) {
    AsyncScope scope;
    Promise<> first, second;
    for (const Promise<>& step : {first, second}) {
        scope.start([this, step]() -> Async<> {  // the captures live as long as the work
            co_await step.future();
            log.push_back("worked");
        });
    }
    AsyncScope quitting;
    quitting.start([&]() -> Async<> {
        co_await scope.finished();
        log.push_back("finished");
    });
    first.resolve();
    runPendingEvents();
    log.push_back("one left");
    second.resolve();
    runPendingEvents();
    EXPECT_THAT(log, ElementsAre("worked", "one left", "worked", "finished"));
}

TEST_F(AsyncScopeTest, ManyShortPiecesOfWorkNeitherPileUpNorOverflowTheStack) {
    int done = 0;
    const auto step = [](int value) -> Async<int> { co_return value; };
    AsyncScope scope;
    for (int i = 0; i < 10'000; ++i) {
        scope.start([&, step]() -> Async<> { done += co_await step(1); });
    }
    runAsync(scope.finished());
    EXPECT_EQ(done, 10'000);

    const int sum = runAsync(scope.run([step]() -> Async<int> {
        int sum = 0;
        for (int i = 0; i < 100'000; ++i) sum += co_await step(1);
        co_return sum;
    }));
    EXPECT_EQ(sum, 100'000);
}
