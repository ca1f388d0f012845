#pragma once

#include "Core/Async/Async.h"
#include "Core/Async/Promise.h"

#include <QtGlobal>

#include <unordered_set>

/// The work that an object has started and does not await: the one place where coroutines begin.
///
///     class Library : public QObject {
///         Q_OBJECT
///       public:
///         Q_INVOKABLE void refresh() { work_.start(loadRecords()); }
///       private:
///         Async<> loadRecords();
///         std::vector<TaskRecord> records_;
///         AsyncScope work_;  // last, so that the work ends before the members it uses
///     };
///
/// Work starts after the current code has returned. An exception that leaves it goes to reportError. When the scope
/// is destroyed, all its work ends where it waits (see Async), so nothing ever resumes inside a deleted object.
///
/// Belongs to one thread, which needs an event loop.
class AsyncScope {
  public:
    AsyncScope() = default;
    ~AsyncScope() { endAll(); }
    Q_DISABLE_COPY_MOVE(AsyncScope)

    void start(Async<> work);

    /// Starts work whose result somebody awaits: several pieces side by side, or a request of another object that
    /// must end with this one. The result is a CancelledError when the scope ends the work.
    template <typename T>
    Async<T> run(Async<T> work) {
        Promise<T> promise;
        Async<T> future = promise.future();
        start(std::move(work), std::move(promise));
        return future;
    }

    /// The same two for a lambda coroutine, whose captures must live as long as its work.
    template <std::invocable Function>
    void start(Function function) {
        start(callKept(std::move(function)));
    }
    template <std::invocable Function>
    auto run(Function function) {
        return run(callKept(std::move(function)));
    }

    /// Starts work that delivers to a promise which others may resolve too.
    template <typename T>
    void start(Async<T> work, Promise<T> promise) {
        start(deliver(std::move(work), std::move(promise)));
    }

    /// Ends all work at once where it waits, as the destructor does: the plain way to cancel.
    void endAll();

    /// Whether some of the work has not ended. Work that has ended its own scope no longer counts.
    bool isBusy() const { return !runs_.empty(); }

    /// Fulfilled when none of the work is left. Not to be awaited by the work itself.
    Async<> finished();

  private:
    friend AsyncRun;

    void remove(AsyncRun* run);

    template <typename Function>
    static std::invoke_result_t<Function> callKept(Function function) {
        co_return co_await function();
    }

    template <typename T>
    static Async<> deliver(Async<T> work, Promise<T> promise) {
        promise.settle(co_await std::move(work).result());
    }

    std::unordered_set<AsyncRun*> runs_;
    std::vector<Promise<>> waitingForEnd_;
};
