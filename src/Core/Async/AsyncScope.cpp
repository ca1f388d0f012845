#include "Core/Async/AsyncScope.h"

#include "Core/Async/AsyncRun.h"

void AsyncScope::start(Async<> work) { runs_.insert(new AsyncRun(std::move(work), *this)); }

void AsyncScope::endAll() {
    while (!runs_.empty()) {
        AsyncRun* run = *runs_.begin();
        remove(run);
        run->end();
    }
}

Async<> AsyncScope::finished() {
    Promise<> finished;
    Async<> future = finished.future();
    if (runs_.empty()) {
        finished.resolve();
    } else {
        waitingForEnd_.push_back(std::move(finished));
    }
    return future;
}

void AsyncScope::remove(AsyncRun* run) {
    runs_.erase(run);
    if (!runs_.empty()) return;
    for (const Promise<>& finished : std::exchange(waitingForEnd_, {})) finished.resolve();
}
