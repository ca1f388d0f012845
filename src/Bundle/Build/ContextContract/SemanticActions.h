#pragma once

#include "Core/Models/Bundle/BundleContextDocument.h"
#include "Core/Models/Bundle/StepAction.h"
#include "Core/Models/Session/SessionEvent.h"

#include <set>

/// What the user did, as told by single events: by those that are there for it (SemanticAction) and by those that tell
/// it beside something else.
namespace SemanticActions {

/// True for an event that stands for an action. Raw keyboard events do not.
bool isAction(const SessionEvent& event);

BundleSemanticAction of(const SessionEvent& event, std::vector<QString>& failures);

/// The events that other actions tell in their place: the press behind a click, the change of the clipboard behind a
/// copy.
std::set<QUuid> explainedEvents(const std::vector<BundleSemanticAction>& actions);

/// True for a marker in another window than the one that the user was working in, which is the one of its context.
/// "elementWindow" names it, but not in older recordings.
bool isInOtherWindow(const BundleSemanticAction& action);

/// The second click of a double click, or another one after that.
bool isRepeatedClick(const BundleSemanticAction& action);

using Element = StepAction::Element;

/// What something was done to. Empty for a part that has no name and only holds others, such as a panel: there is
/// nothing in particular.
Element elementOf(const JSONValue::Object& attributes);

/// Onto what something was dragged; empty for all other actions.
Element dropTargetOf(const JSONValue::Object& attributes);
/// On what the menu was opened from which something was chosen; empty when that is not known.
Element menuOwnerOf(const JSONValue::Object& attributes);

/// Attributes of the event's action without what may hold typed text.
JSONValue::Object withoutTypedText(const SessionEvent& event, JSONValue::Object attributes);

}  // namespace SemanticActions
