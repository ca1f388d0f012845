#pragma once

#include <functional>
#include <optional>

/// Hears the fraction of a download, from 0 to 1, and nothing once it is being verified. On the interface thread, and
/// never after the work that reports it has ended.
using RuntimeAssetProgress = std::function<void(std::optional<double>)>;
