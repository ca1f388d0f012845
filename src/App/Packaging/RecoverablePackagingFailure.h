#pragma once

#include "Core/Error.h"

#include <optional>

/// Packaging failed, and its materials are safe: the reason, followed by the place where they are.
class RecoverablePackagingFailure final : public Error {
  public:
    /// Without a place it reads like the reason alone.
    RecoverablePackagingFailure(const std::exception_ptr& underlying, const std::optional<QString>& recoveryPath);
};
