#pragma once

#include "Core/Async/Async.h"

#include <QObject>

class AsyncScope;

/// One piece of work that an AsyncScope has started, with everything it awaits. Used by AsyncScope, Promise and
/// SystemClock only.
///
/// All its steps run from the event queue of the thread that started it. It deletes itself when the work has ended.
class AsyncRun final : public QObject {
  public:
    AsyncRun(Async<> work, AsyncScope& scope);

    /// The coroutine that the next wake-up resumes, or the next timer of this object.
    void waitIn(std::coroutine_handle<> coroutine) { waiting_ = coroutine; }
    /// Resumes it soon, from the event queue. Called from any thread, once for each wait.
    void wake();

    /// Ends the work for its scope. When it is the work itself that ends the scope, it goes on to its next wait.
    void end();

  protected:
    bool event(QEvent* event) override;

  private:
    Async<> work_;
    AsyncScope* scope_;
    std::coroutine_handle<> waiting_;
    bool isResuming_ = false;
};
