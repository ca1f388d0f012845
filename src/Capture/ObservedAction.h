#pragma once

#include "Capture/Accessibility/ClickedElements.h"
#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Protocols/SessionEventRecorder.h"

/// Something that the user did, and where.
struct ObservedAction {
    SemanticAction action;  ///< recording it adds what it was done to, and a name if it has none
    CaptureChannel channel{};
    std::optional<qint64> occurredAtMs;  ///< absent: now
    std::optional<ContextSnapshot> context;

    /// Writing and deleting by keyboard in this field, which these pictures are the first to show; or pressing this
    /// button with the space bar. Whoever takes the next pictures of the window records it: the next gesture there, by
    /// TypingBefore, or LeftWindows when the user leaves the window without one.
    static SemanticAction typing(std::vector<QString> pictures, const ClickedElement& field);

    SessionEvent record(SessionEventRecorder& recorder) const;
};
