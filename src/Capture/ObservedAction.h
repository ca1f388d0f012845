#pragma once

#include "Core/Models/Session/ContextSnapshot.h"
#include "Core/Protocols/SessionEventRecorder.h"

/// Something that the user did, as its outcome tells: nobody saw it being done.
struct ObservedAction {
    QString kind;     ///< one of SemanticAction
    QString trigger;  ///< how it was noticed
    CaptureChannel channel{};
    std::optional<qint64> occurredAtMs;  ///< absent: now
    std::optional<ContextSnapshot> context;
    std::vector<QString> pictures;
    JSONValue::Object attributes;

    void record(SessionEventRecorder& recorder) const;
};
