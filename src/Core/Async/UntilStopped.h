#pragma once

#include "Core/Async/AsyncScope.h"

#include <stop_token>

/// Awaits the work, but no longer than until a stop is requested: then ends it and throws a CancelledError.
///
///     co_await untilStopped(stop, clock.sleep(5s));
///
/// For a caller that goes on after it was cancelled. To cancel it as a whole, end its AsyncScope.
template <typename T>
Async<T> untilStopped(std::stop_token stop, Async<T> work) {
    const Promise<T> promise;
    const std::stop_callback cancel(stop, [promise] { promise.fail(std::make_exception_ptr(CancelledError())); });
    AsyncScope scope;
    scope.start(std::move(work), promise);
    co_return co_await promise.future();
}
