#include "Core/Async/AsyncAdmissionGate.h"

void AsyncAdmissionGate::open() {
    const std::scoped_lock lock(mutex_);
    isAccepting_ = true;
}

void AsyncAdmissionGate::close() {
    const std::scoped_lock lock(mutex_);
    isAccepting_ = false;
}

bool AsyncAdmissionGate::tryEnter() {
    const std::scoped_lock lock(mutex_);
    if (!isAccepting_) return false;
    ++pendingCount_;
    return true;
}

void AsyncAdmissionGate::endIngress() {
    std::vector<Promise<>> drained;
    {
        const std::scoped_lock lock(mutex_);
        if (pendingCount_ == 0) return;
        if (--pendingCount_ == 0) drained.swap(drainWaiters_);
    }
    for (const Promise<>& waiter : drained) waiter.resolve();
}

Async<> AsyncAdmissionGate::waitUntilDrained() {
    Promise<> drained;
    Async<> future = drained.future();
    const std::scoped_lock lock(mutex_);
    if (pendingCount_ == 0) {
        drained.resolve();
    } else {
        drainWaiters_.push_back(std::move(drained));
    }
    return future;
}
