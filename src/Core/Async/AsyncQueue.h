#pragma once

#include "Core/Async/AsyncScope.h"

#include <deque>
#include <functional>

/// Handles items one after another, in the order in which they came. One that fails is told of and holds up no other.
///
///     AsyncQueue<Marker> queue_{[this](Marker marker) { return handle(std::move(marker)); },
///                               [this](const std::exception_ptr& error) { noteFailure(error); }};
///
/// Belongs to one thread, as its AsyncScope does. What is under way ends with this object.
template <typename Item>
class AsyncQueue {
  public:
    using Handler = std::function<Async<>(Item)>;
    using FailureHandler = std::function<void(const std::exception_ptr&)>;

    AsyncQueue(Handler handle, FailureHandler noteFailure)
        : handle_(std::move(handle)), noteFailure_(std::move(noteFailure)) {}

    void add(Item item) {
        items_.push_back(std::move(item));
        if (items_.size() == 1) work_.start(handleAll());
    }
    /// Fulfilled when every item was handled.
    Async<> finished() { return work_.finished(); }

  private:
    Async<> handleAll() {
        while (!items_.empty()) {
            const AsyncResult<void> result = co_await handle_(items_.front()).result();
            if (const auto error = result.error()) noteFailure_(error);
            items_.pop_front();
        }
    }

    const Handler handle_;
    const FailureHandler noteFailure_;
    std::deque<Item> items_;  ///< the first one is being handled
    AsyncScope work_;
};
