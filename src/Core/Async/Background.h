#pragma once

#include "Core/Async/Promise.h"

#include <QRunnable>
#include <QScopeGuard>

#include <chrono>
#include <stop_token>

/// Runs a function that blocks (files, hashing, other programs) on a thread of its own, and awaits what it returns or
/// throws.
///
///     const QByteArray hash = co_await inBackground([path](std::stop_token stop) { return hashOf(path, stop); });
///
/// Whoever stops waiting, because its scope has ended, asks the function to stop and forgets it. The function may run
/// on for a while: so let it own what it uses, as values or shared pointers, and never refer to the waiting object.
///
/// To cancel and yet wait until the function has really ended, use `stop`: the function notices it and throws a
/// CancelledError, which is also the result when it had not begun.
template <typename Function, typename T = std::invoke_result_t<Function, std::stop_token>>
Async<T> inBackground(Function function, std::stop_token stop = {});

/// The last line of every `main`, when all services are gone: `return endBackgroundWork(exitCode);`.
///
/// Waits for the functions that still run; all were asked to stop. When one hangs for longer than `patience`, the
/// process ends on the spot, before the function can use what the end of a program destroys.
int endBackgroundWork(int exitCode, std::chrono::milliseconds patience = std::chrono::seconds(2));

/// Runs the job on a thread of its own and deletes it there.
void startInBackground(std::unique_ptr<QRunnable> job);

template <typename Function, typename T>
class BackgroundJob final : public QRunnable {
  public:
    BackgroundJob(Function function, std::stop_token stop, Promise<T> promise)
        : function_(std::move(function)), stop_(std::move(stop)), promise_(std::move(promise)) {}

    void run() override {
        AsyncResult<T> result = AsyncResult<T>::of([this]() -> T {
            if (stop_.stop_requested()) throw CancelledError();
            return (*function_)(stop_);
        });
        function_.reset();  // what it owned is free again before anybody sees the result
        promise_.settle(std::move(result));
    }

  private:
    std::optional<Function> function_;
    std::stop_token stop_;
    Promise<T> promise_;
};

template <typename Function, typename T>
Async<T> inBackground(Function function, std::stop_token stop) {
    std::stop_source source;
    const std::stop_callback passOn(stop, [&source] { source.request_stop(); });
    const auto stopWithWaiter = qScopeGuard([&source] { source.request_stop(); });

    Promise<T> promise;
    Async<T> result = promise.future();
    startInBackground(
        std::make_unique<BackgroundJob<Function, T>>(std::move(function), source.get_token(), std::move(promise)));
    co_return co_await std::move(result);
}
