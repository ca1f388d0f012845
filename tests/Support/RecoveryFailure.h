#pragma once

#include "Bundle/Trash/RecoveryStoreError.h"

#include <concepts>
#include <optional>

/// How `work` failed with a RecoveryStoreError; nothing when it did not. Other exceptions pass.
template <std::invocable Work>
std::optional<RecoveryStoreError::Kind> recoveryFailureOf(Work work) {
    try {
        work();
    } catch (const RecoveryStoreError& error) {
        return error.kind();
    }
    return std::nullopt;
}
