#pragma once

#include "Core/Error.h"

#include <concepts>

/// What `work` tells the user when it fails; nothing when it does not.
template <std::invocable Work>
QString failureTextOf(Work work) {
    try {
        work();
    } catch (const Error& error) {
        return error.message();
    }
    return {};
}
