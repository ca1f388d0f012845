#pragma once

#include "Core/Files/FileError.h"

#include <concepts>
#include <optional>

/// How `work` failed with a FileError; nothing when it did not. Other exceptions pass.
template <std::invocable Work>
std::optional<FileError::Kind> fileFailureOf(Work work) {
    try {
        work();
    } catch (const FileError& error) {
        return error.kind();
    }
    return std::nullopt;
}
