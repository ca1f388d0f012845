#pragma once

#include "Core/Async/Async.h"

#include <optional>

/// What the compiler asks of the coroutines that return an Async, whatever the type of their value.
///
/// Why not QCoro's tasks: nothing can end them while they wait, so that they resume inside deleted objects; and
/// `co_return member_` leaves the member empty.
class AsyncCoroutineBase {
  public:
    std::suspend_always initial_suspend() const noexcept { return {}; }
    auto final_suspend() const noexcept {
        struct BackToCaller {
            std::coroutine_handle<> caller;
            bool await_ready() const noexcept { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<>) const noexcept { return caller; }
            void await_resume() const noexcept {}
        };
        return BackToCaller{caller};
    }

    /// Other kinds of waits would resume the coroutine after it was destroyed.
    template <typename Awaitable>
        requires requires { typename std::remove_cvref_t<Awaitable>::EndsWithItsCoroutine; }
    Awaitable&& await_transform(Awaitable&& awaitable) const noexcept {
        return std::forward<Awaitable>(awaitable);
    }

    /// The started work that this coroutine is a part of, and the coroutine that awaits this one.
    AsyncRun* run = nullptr;
    std::coroutine_handle<> caller = std::noop_coroutine();
};

template <typename T>
class AsyncCoroutine final : public AsyncCoroutineBase {
  public:
    Async<T> get_return_object() { return Async<T>(std::coroutine_handle<AsyncCoroutine>::from_promise(*this)); }
    void unhandled_exception() { result.emplace(std::current_exception()); }
    template <std::convertible_to<T> Value = T>
    void return_value(Value&& value) {
        result.emplace(T(std::forward<Value>(value)));
    }

    std::optional<AsyncResult<T>> result;
};

template <>
class AsyncCoroutine<void> final : public AsyncCoroutineBase {
  public:
    Async<> get_return_object() { return Async<>(std::coroutine_handle<AsyncCoroutine>::from_promise(*this)); }
    void unhandled_exception() { result.emplace(std::current_exception()); }
    void return_void() { result.emplace(std::monostate()); }

    std::optional<AsyncResult<void>> result;
};

/// Lets one coroutine wait for another.
template <typename T>
class AsyncAwaiter {
  public:
    using EndsWithItsCoroutine = void;

    explicit AsyncAwaiter(std::coroutine_handle<AsyncCoroutine<T>> coroutine) : awaited_(coroutine) {}

    bool await_ready() const noexcept { return false; }
    template <typename Caller>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Caller> caller) const noexcept {
        awaited_.promise().run = caller.promise().run;
        awaited_.promise().caller = caller;
        return awaited_;
    }
    T await_resume() const { return result().take(); }

  protected:
    // NOLINTNEXTLINE(bugprone-unchecked-optional-access): the waiting coroutine is resumed when there is a result
    AsyncResult<T>& result() const { return *awaited_.promise().result; }

  private:
    std::coroutine_handle<AsyncCoroutine<T>> awaited_;
};

template <typename T>
auto Async<T>::operator co_await() && noexcept {
    return AsyncAwaiter<T>(coroutine_);
}

template <typename T>
auto Async<T>::result() && noexcept {
    struct Awaiter : AsyncAwaiter<T> {
        using AsyncAwaiter<T>::AsyncAwaiter;
        AsyncResult<T> await_resume() const { return std::move(this->result()); }
    };
    return Awaiter(coroutine_);
}
