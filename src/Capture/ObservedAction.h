#pragma once

#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Protocols/SessionEventRecorder.h"

/// Something that the user did, and where.
struct ObservedAction {
    SemanticAction action;  ///< recording it adds what it was done to, and a name if it has none
    CaptureChannel channel{};
    std::optional<qint64> occurredAtMs;  ///< absent: now
    std::optional<ContextSnapshot> context;

    /// Writing and deleting by keyboard, which these pictures are the first to show.
    static SemanticAction typing(std::vector<QString> pictures);

    SessionEvent record(SessionEventRecorder& recorder) const;
};
