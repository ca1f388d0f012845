#pragma once

#include "Core/Async/AsyncResult.h"
#include "Core/Async/AsyncScope.h"
#include "Core/Async/Background.h"
#include "Core/ErrorReport.h"
#include "Core/Time/Clock.h"

#include <algorithm>
#include <functional>

/// How work under a time limit ended: with its value, with its error, or not in time.
template <typename T>
class AsyncDeadlineOutcome {
  public:
    AsyncDeadlineOutcome(AsyncResult<T> result) : outcome_(std::move(result)) {}
    static AsyncDeadlineOutcome timedOut() { return AsyncDeadlineOutcome(TimedOut()); }

    bool isSuccess() const { return !isTimedOut() && !std::get<AsyncResult<T>>(outcome_).error(); }
    bool isFailure() const { return !isTimedOut() && !isSuccess(); }
    bool isTimedOut() const { return std::holds_alternative<TimedOut>(outcome_); }

    /// Hands the value over, or throws the error of a failure. Not after a time-out.
    T take() { return std::get<AsyncResult<T>>(outcome_).take(); }

  private:
    struct TimedOut {};

    explicit AsyncDeadlineOutcome(TimedOut timedOut) : outcome_(timedOut) {}

    std::variant<AsyncResult<T>, TimedOut> outcome_;
};

/// Work with a time limit in milliseconds, of which the smallest is 1. The first of result and time-out decides, and
/// the caller never waits for work that overruns.
///
///     auto answer = co_await AsyncDeadline::run(clock, 5000, server.ask(question));
///     if (answer.isTimedOut()) throw ServerError::silent();
///     show(answer.take());
namespace AsyncDeadline {

/// When time runs out, the operation ends where it waits. One that must go on is started by its owner, so that only
/// the wait for it ends: `run(clock, 5000, work_.run(engine.stop()))`.
template <typename T>
Async<AsyncDeadlineOutcome<T>> run(Clock& clock, qint64 timeoutMs, Async<T> operation);

/// For a function that blocks: runs it as inBackground does. When time runs out, it is asked to stop and left alone.
///
/// A value that it returns and the caller does not receive, for whatever reason, goes to `onLateSuccess`, once and on
/// any thread: there the caller removes what the late work has left behind.
template <typename Function, typename T = std::invoke_result_t<Function, std::stop_token>>
Async<AsyncDeadlineOutcome<T>> runDetached(Clock& clock, qint64 timeoutMs, Function operation,
                                           std::type_identity_t<std::function<void(T)>> onLateSuccess = {});

// The rest is how they do it.

template <typename T>
Async<AsyncDeadlineOutcome<T>> finish(Async<T> operation) {
    co_return co_await std::move(operation).result();
}

template <typename T>
Async<AsyncDeadlineOutcome<T>> expire(Clock& clock, qint64 timeoutMs) {
    constexpr std::chrono::milliseconds longest = std::chrono::years(100);  // leaves room in every sum of times
    co_await clock.sleep(std::clamp(std::chrono::milliseconds(timeoutMs), std::chrono::milliseconds(1), longest));
    co_return AsyncDeadlineOutcome<T>::timedOut();
}

template <typename T>
Async<AsyncDeadlineOutcome<T>> run(Clock& clock, qint64 timeoutMs, Async<T> operation) {
    const Promise<AsyncDeadlineOutcome<T>> first;
    AsyncScope race;  // ends the loser
    race.start(finish(std::move(operation)), first);
    race.start(expire<T>(clock, timeoutMs), first);
    co_return co_await first.future();
}

/// A value on its way from the function to the caller. When it does not arrive, it goes to `onLateSuccess`.
template <typename T>
class Delivery {
  public:
    Delivery(T value, std::function<void(T)> onLateSuccess)
        : value_(std::make_unique<T>(std::move(value))), onLateSuccess_(std::move(onLateSuccess)) {}
    Delivery(Delivery&&) noexcept = default;
    ~Delivery() {
        if (!value_ || !onLateSuccess_) return;
        try {
            onLateSuccess_(std::move(*value_));
        } catch (...) {
            reportError(std::current_exception());
        }
    }

    T receive() { return std::move(*std::exchange(value_, nullptr)); }

  private:
    std::unique_ptr<T> value_;
    std::function<void(T)> onLateSuccess_;
};

template <typename Function, typename T>
Async<AsyncDeadlineOutcome<T>> runDetached(Clock& clock, qint64 timeoutMs, Function operation,
                                           std::type_identity_t<std::function<void(T)>> onLateSuccess) {
    auto work = [operation = std::move(operation),
                 onLateSuccess = std::move(onLateSuccess)](std::stop_token stop) mutable {
        return Delivery<T>(operation(std::move(stop)), std::move(onLateSuccess));
    };
    auto outcome = co_await run(clock, timeoutMs, inBackground(std::move(work)));
    if (outcome.isTimedOut()) co_return AsyncDeadlineOutcome<T>::timedOut();
    co_return AsyncResult<T>::of([&outcome] { return outcome.take().receive(); });
}

}  // namespace AsyncDeadline
