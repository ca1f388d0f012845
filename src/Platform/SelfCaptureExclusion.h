#pragma once

#include <QString>

#include <chrono>
#include <optional>

/// Tells this application from others, so that it never records itself.
namespace SelfCaptureExclusion {

/// The identifier that RunningApplications gives this application and its helper programs.
QString ownBundleIdentifier();

/// True for that identifier in any letter case, and for all below it.
bool isOrvelBundleIdentifier(const std::optional<QString>& identifier);

/// True for the requests to agents that this application copies, by how they all begin. Clipboard managers copy them
/// again in their own name, also days later.
bool isCopiedRequest(const QString& text);

/// The panel of the desktop draws this application's symbol and its menu, so that input there seems to be the panel's.
/// Tell of it when the user has called something there, and when that is over. The times are those of input events; any
/// thread may ask.
void panelUseHasBegun(std::chrono::nanoseconds now);
void panelUseHasEnded(std::chrono::nanoseconds now);
/// Whether input of this time belongs to the last such use. The press that began it is known some moments later.
bool isPanelUse(std::chrono::nanoseconds time);
/// How long after the press that is, at most.
constexpr std::chrono::milliseconds panelDelay{400};

}  // namespace SelfCaptureExclusion
