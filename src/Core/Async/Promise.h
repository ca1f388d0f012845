#pragma once

#include "Core/Async/PromiseState.h"
#include "Core/Error.h"

#include <memory>

/// A value that somebody else delivers: a callback, a signal or another thread keeps the promise and resolves it when
/// the time comes.
///
///     Promise<QString> promise;
///     Async<QString> answer = promise.future();
///     dialog.ask([promise = std::move(promise)](QString text) { promise.resolve(std::move(text)); });
///     const QString text = co_await std::move(answer);
///
/// Any thread may resolve it; the coroutine goes on in its own thread, from the event queue. Copies share one result,
/// and the first one counts. When the last copy goes without a result, the wait ends with a CancelledError: so give
/// the promise away and keep none, and no coroutine waits for something that is gone.
template <typename T = void>
class Promise {
  public:
    Promise() : end_(std::make_shared<End>()) {}

    /// The wait for the value. One coroutine may take it, before or after the promise is resolved.
    Async<T> future() const { return waitFor(end_->state); }

    void resolve() const
        requires std::is_void_v<T>
    {
        settle(std::monostate());
    }
    void resolve(typename AsyncResult<T>::Value value) const
        requires(!std::is_void_v<T>)
    {
        settle(std::move(value));
    }
    void fail(std::exception_ptr error) const { settle(AsyncResult<T>(std::move(error))); }
    void settle(AsyncResult<T> result) const { end_->state->settle(std::move(result)); }

  private:
    using State = PromiseState<T>;

    struct End {
        std::shared_ptr<State> state = std::make_shared<State>();
        ~End() { state->settle(AsyncResult<T>(std::make_exception_ptr(CancelledError()))); }
    };

    static Async<T> waitFor(std::shared_ptr<State> state) { co_return co_await typename State::Wait(*state); }

    std::shared_ptr<const End> end_;
};
