#pragma once

#include <QString>

#include <optional>

/// Tells this application from others, so that it never records itself.
namespace SelfCaptureExclusion {

/// The identifier that RunningApplications gives this application and its helper programs.
QString ownBundleIdentifier();

/// True for that identifier in any letter case, and for all below it.
bool isOrvelBundleIdentifier(const std::optional<QString>& identifier);

}  // namespace SelfCaptureExclusion
