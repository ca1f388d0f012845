#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

/// Keeps out of work bundles the events and contexts that the application recorded of itself, raw keyboard events, and
/// every field that may hold typed text. Files that belong to such an event stay: the collectors make none.
namespace BundlePrivacyFilter {

VantleBundleBuildRequest privacyFilteredRequest(VantleBundleBuildRequest request);

/// The same object without fields for typed text, at any depth. The field "trigger" names the key in events of the
/// keyboard, but harmless things in others.
JSONValue::Object privacyFilteredPayload(JSONValue::Object payload, bool removePhysicalKeyboardTrigger);

}  // namespace BundlePrivacyFilter
