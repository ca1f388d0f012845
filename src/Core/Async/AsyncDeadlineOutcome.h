#pragma once

#include "Core/Async/AsyncResult.h"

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
