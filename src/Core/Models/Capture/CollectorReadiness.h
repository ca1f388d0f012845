#pragma once

#include "Core/Models/Session/CaptureChannel.h"

class JsonMembers;

enum class CollectorStatus { idle, ready, running, partial, failed };

template <>
struct RawValues<CollectorStatus> {
    static constexpr std::array texts{"idle", "ready", "running", "partial", "failed"};
};

/// A collector's answer to the question whether it can run now.
struct CollectorReadiness {
    CaptureChannel channel{};
    CollectorStatus status{};
    std::optional<QString> message;  ///< for the user, when the collector can't run

    bool operator==(const CollectorReadiness&) const = default;
    void describe(JsonMembers& json);
};
