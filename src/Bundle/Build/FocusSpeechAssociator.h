#pragma once

#include "Bundle/Build/BundledRecording.h"
#include "Core/Models/Bundle/BundleManifest.h"

/// Links each focus marker to what the user said about it, by time alone: the final narration during the marker, or
/// else the nearest piece of it, if it is near enough.
namespace FocusSpeechAssociator {

/// How long before or after a marker the user may speak of it.
inline constexpr qint64 windowMs = 3000;

/// One link for each marker, in the order of time. A marker keeps the number that was shown on the screen, unless an
/// earlier one has it.
std::vector<FocusSpeechAssociation> associate(const BundledRecording& recording);

}  // namespace FocusSpeechAssociator
