#pragma once

#include "Core/Async/AsyncDeadline.h"

/// Asks others who may never answer (programs, file systems) by functions that block, and always has an answer in time.
///
/// One function runs at a time. While an earlier one hangs, the next is not even begun, so that a dead program costs
/// one thread and not one for every question. For the interface thread.
class BoundedReads {
  public:
    BoundedReads(Clock& clock, qint64 timeoutMs) : clock_(clock), timeoutMs_(timeoutMs) {}

    /// Whether a function is running, perhaps one that nobody awaits any more.
    bool isBusy() const { return !running_.expired(); }

    /// What the function returns, or `timeoutValue` when it takes too long or can't begin. It runs on a thread of its
    /// own and may go on after this object is gone, so it owns all that it uses.
    template <std::invocable Function, typename T = std::invoke_result_t<Function>>
    Async<T> run(Function function, T timeoutValue) {
        if (isBusy()) co_return timeoutValue;
        const auto operation = std::make_shared<Function>(std::move(function));
        running_ = operation;
        auto outcome = co_await AsyncDeadline::runDetached(
            clock_, timeoutMs_, [operation](const std::stop_token&) { return (*operation)(); });
        co_return outcome.isTimedOut() ? std::move(timeoutValue) : outcome.take();
    }

  private:
    Clock& clock_;
    const qint64 timeoutMs_;
    std::weak_ptr<void> running_;
};
