#pragma once

#include <exception>
#include <type_traits>
#include <variant>

/// The value that some work ended with, or its exception.
template <typename T>
class AsyncResult {
  public:
    /// What stands for the value of work that returns nothing.
    using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

    AsyncResult(Value value) : result_(std::in_place_index<0>, std::move(value)) {}
    explicit AsyncResult(std::exception_ptr error) : result_(std::in_place_index<1>, std::move(error)) {}

    /// What the function returns or throws.
    template <typename Function>
    static AsyncResult of(Function&& function) {
        try {
            if constexpr (std::is_void_v<T>) {
                function();
                return std::monostate();
            } else {
                return Value(function());
            }
        } catch (...) {
            return AsyncResult(std::current_exception());
        }
    }

    /// Null when there is a value.
    std::exception_ptr error() const {
        const auto* const error = std::get_if<1>(&result_);
        return error ? *error : nullptr;
    }

    /// Hands the value over, or throws the exception.
    T take() {
        if (const std::exception_ptr failure = error()) std::rethrow_exception(failure);
        if constexpr (!std::is_void_v<T>) return std::get<0>(std::move(result_));
    }

  private:
    std::variant<Value, std::exception_ptr> result_;
};
