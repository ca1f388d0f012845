#pragma once

#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Models/Session/SessionEvent.h"

/// Recognises the events of a recording that deserve a picture. Letter case does not matter to any of them.
namespace VisualEvidenceEvents {

bool isSessionStart(const SessionEvent& event);
bool isSessionStop(const SessionEvent& event);
bool isFocus(const SessionEvent& event);

/// Another application, window or address came to the front.
bool isContextBoundaryEvent(const SessionEvent& event);

bool isErrorOrBlocker(const SessionEvent& event);

/// Something that the user waited for became visible. Such an event is also a result.
bool isAppearance(const SessionEvent& event);
bool isResult(const SessionEvent& event);

/// The user sent, saved or confirmed something.
bool isSubmit(const SessionEvent& event);

/// The user clicked, typed, copied or the like.
bool isAction(const SessionEvent& event);

/// In each context the last text that was typed before each submit, and after the last one. Both lists are in the order
/// of time.
std::vector<SessionEvent> finalTextInputEvents(const std::vector<SessionEvent>& events,
                                               const std::vector<SessionEvent>& submitEvents);

/// The display on which the user acted: that of the pointer, or else that of the window.
std::optional<quint32> actionDisplayID(const SessionEvent& event, const ContextSnapshot* context);

}  // namespace VisualEvidenceEvents
