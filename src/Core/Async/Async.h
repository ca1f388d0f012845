#pragma once

#include "Core/Async/AsyncResult.h"

#include <coroutine>
#include <utility>

class AsyncRun;
template <typename T>
class AsyncCoroutine;

/// The return type of a coroutine: a function that may wait without blocking its thread.
///
///     Async<int> Library::countDamaged(QString folder) {
///         const auto look = [folder](std::stop_token stop) { return findDamaged(folder, stop); };
///         damaged_ = co_await inBackground(look);  // then goes on with the interface thread
///         co_return damaged_.size();
///     }
///
/// Calling it does nothing yet. The work begins when another coroutine awaits it (`co_await countDamaged(folder)`)
/// or an AsyncScope starts it, and it stays on that thread.
///
/// Destroying an Async ends its work at the `co_await` where it stands, together with all that it awaits: local
/// variables are destroyed and no further line runs. So clean up in destructors, as for exceptions.
///
/// | to                                              | use                              |
/// |-------------------------------------------------|----------------------------------|
/// | start work from ordinary code, or cancel it     | AsyncScope                       |
/// | run a function that blocks                      | inBackground, or BoundedReads    |
/// | wait for a callback, a signal or another thread | Promise, nextSignal              |
/// | wait for a time, or no longer than a time       | Clock::sleep, AsyncDeadline      |
///
/// Take arguments by value. References are for objects that surely outlive the work, such as the services that
/// `main` builds; a temporary is gone before the first line runs.
template <typename T = void>
class [[nodiscard]] Async {
  public:
    using promise_type = AsyncCoroutine<T>;
    using EndsWithItsCoroutine = void;

    explicit Async(std::coroutine_handle<promise_type> coroutine) : coroutine_(coroutine) {}
    Async(Async&& other) noexcept : coroutine_(std::exchange(other.coroutine_, nullptr)) {}
    Async& operator=(Async&& other) noexcept {
        std::swap(coroutine_, other.coroutine_);
        return *this;
    }
    ~Async() {
        if (coroutine_) coroutine_.destroy();
    }

    /// `co_await std::move(work)` gives the value or throws the exception.
    auto operator co_await() && noexcept;
    /// `co_await std::move(work).result()` gives either of them as an AsyncResult.
    auto result() && noexcept;

  private:
    friend AsyncRun;

    std::coroutine_handle<promise_type> coroutine_;
};

#include "Core/Async/AsyncCoroutine.h"
