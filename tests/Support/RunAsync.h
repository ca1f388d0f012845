#pragma once

#include "Core/Async/AsyncScope.h"
#include "Support/EventLoop.h"

/// Runs a coroutine to its end and gives its value or throws its exception:
///
///     EXPECT_EQ(runAsync(library.countDamaged(folder)), 2);
template <typename T>
T runAsync(Async<T> work, std::chrono::milliseconds limit = patience,
           std::source_location caller = std::source_location::current()) {
    std::optional<AsyncResult<T>> result;
    AsyncScope scope;
    scope.start([&]() -> Async<> { result.emplace(co_await std::move(work).result()); });
    waitUntil([&] { return result.has_value(); }, limit, caller);
    return result->take();
}

template <typename Function>
    requires std::is_invocable_v<Function&>
auto runAsync(Function function, std::source_location caller = std::source_location::current()) {
    return runAsync(function(), patience, caller);
}
