#pragma once

#include "Core/Async/Async.h"
#include "Core/Models/Session/CaptureChannel.h"
#include "Core/Protocols/CaptureSessionContext.h"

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

/// Gathers one kind of evidence during one recording.
///
/// The capture service asks all collectors whether they are ready, then starts them one after another, then stops
/// them; it calls on the interface thread. A collector serves one recording.
class CaptureCollector {
  public:
    virtual ~CaptureCollector() = default;

    virtual CaptureChannel channel() const = 0;

    /// Never throws: a problem is an answer with status `failed` and a message for the user. A collector that has
    /// nothing to check is ready.
    virtual Async<CollectorReadiness> prepare() { co_return {.channel = channel(), .status = CollectorStatus::ready}; }

    /// Throws when collecting can't begin.
    virtual Async<> start(CaptureSessionContext context) = 0;

    /// All collectors run now. One that must miss nothing starts before those that it asks, and asks from here on.
    virtual void noteAllStarted() {}

    /// The recording ends at this moment. Evidence of what happened before may still be on its way; until stop() it is
    /// taken in, and nothing from later on. Harmless when called again.
    virtual void seal() {}

    /// Finishes pending work within a time limit of its own. Never throws; harmless when nothing was started.
    virtual Async<> stop() = 0;
};
