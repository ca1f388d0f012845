#pragma once

#include <exception>
#include <functional>

/// True for a CancelledError.
bool isCancellation(const std::exception_ptr& error) noexcept;

/// Takes in a failure that no caller is left to receive, such as one that ends work nobody awaits. From any thread.
///
/// A CancelledError is no failure and is dropped. Until `main` installs a reporter, only the kind of the failure is
/// logged: messages may quote file names, titles or keys.
void reportError(const std::exception_ptr& error) noexcept;

using ErrorReporter = std::function<void(const std::exception_ptr&)>;
/// For `main`, before other threads run. An empty reporter restores the log.
void installErrorReporter(ErrorReporter reporter);
