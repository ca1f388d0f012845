#pragma once

#include "Core/Async/Promise.h"

#include <QtGlobal>

/// Shuts the door on work that arrives from other threads, and waits for what was let in before.
///
///     // On the thread that delivers:          // To shut down:
///     if (!gate.tryEnter()) return;            gate.close();
///     handOver([&gate] {                       co_await gate.waitUntilDrained();
///         …                                    // nothing is under way, and nothing new gets in
///         gate.endIngress();
///     });
///
/// Work counts from tryEnter() on, before its hand-over, so closing and draining can't miss any. A new gate is closed.
/// All functions may be called from any thread.
class AsyncAdmissionGate {
  public:
    AsyncAdmissionGate() = default;
    Q_DISABLE_COPY_MOVE(AsyncAdmissionGate)

    void open();
    void close();

    /// False when the gate is closed: drop the work. After true, endIngress() must follow once on every path.
    bool tryEnter();
    void endIngress();

    /// Fulfilled when all admitted work has ended, at once when there is none. Wakes in the order of waiting.
    Async<> waitUntilDrained();

  private:
    std::mutex mutex_;
    bool isAccepting_ = false;
    qint64 pendingCount_ = 0;
    std::vector<Promise<>> drainWaiters_;
};
