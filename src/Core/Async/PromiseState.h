#pragma once

#include "Core/Async/AsyncRun.h"

#include <mutex>

/// What the copies of a Promise and its waiting coroutine share. The first result counts.
template <typename T>
class PromiseState {
  public:
    void settle(AsyncResult<T> result) {
        const std::scoped_lock lock(mutex_);
        if (result_) return;
        result_.emplace(std::move(result));
        if (waiting_) waiting_->wake();
    }

    /// What the coroutine awaits. When it is destroyed, nobody can wake the coroutine any more.
    class Wait {
      public:
        using EndsWithItsCoroutine = void;

        explicit Wait(PromiseState& state) : state_(state) {}
        Wait(const Wait&) = delete;
        Wait& operator=(const Wait&) = delete;
        ~Wait() {
            const std::scoped_lock lock(state_.mutex_);
            state_.waiting_ = nullptr;
        }

        bool await_ready() const noexcept { return false; }
        template <typename Caller>
        bool await_suspend(std::coroutine_handle<Caller> caller) {
            AsyncRun* const run = caller.promise().run;
            run->waitIn(caller);
            const std::scoped_lock lock(state_.mutex_);
            if (state_.result_) return false;
            state_.waiting_ = run;
            return true;
        }
        T await_resume() {
            const std::scoped_lock lock(state_.mutex_);
            // NOLINTNEXTLINE(bugprone-unchecked-optional-access): only the result ends the wait
            return state_.result_->take();
        }

      private:
        PromiseState& state_;
    };

  private:
    std::mutex mutex_;
    std::optional<AsyncResult<T>> result_;
    AsyncRun* waiting_ = nullptr;
};
