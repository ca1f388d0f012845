#pragma once

#include "Core/Error.h"

#include <concepts>
#include <functional>
#include <stop_token>

/// What long work asks between two steps; it ends the work by throwing.
///
/// A stop token becomes one that throws CancelledError; any function does for work with a reason of its own to
/// end, such as a deadline. Without either the work runs to its end.
class StopCheck {
  public:
    StopCheck() = default;
    StopCheck(std::stop_token token)
        : check_([token = std::move(token)] {
              if (token.stop_requested()) throw CancelledError();
          }) {}
    template <std::invocable Check>
    StopCheck(Check check) : check_(std::move(check)) {}

    void operator()() const {
        if (check_) check_();
    }

  private:
    std::function<void()> check_;
};
