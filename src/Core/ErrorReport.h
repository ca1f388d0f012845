#pragma once

#include <exception>
#include <functional>

/// True for a CancelledError.
bool isCancellation(const std::exception_ptr& error) noexcept;

/// Takes in a failure that no caller is left to receive, such as one that ends work nobody awaits. From any thread.
///
/// A CancelledError is no failure and is dropped. Until a reporter is installed, the failure is only logged.
void reportError(const std::exception_ptr& error) noexcept;

/// For a failure that costs the user nothing, or that they are told in another way. Only its type and its
/// `logDetail` are logged: messages may quote file names, titles or keys.
void logError(const std::exception_ptr& error) noexcept;

using ErrorReporter = std::function<void(const std::exception_ptr&)>;
/// The program has one; an empty reporter restores the log.
void installErrorReporter(ErrorReporter reporter);
