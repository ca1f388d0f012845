#pragma once

#include "Core/Models/Session/SessionEvent.h"
#include "Core/Text/Canonical.h"

/// Tells which events a file of the recording belongs to. The events must outlive it.
class AssetEvents {
  public:
    explicit AssetEvents(const std::vector<SessionEvent>& events);

    /// The event for which the file was made, when it is known, then those that refer to the file, in the given order.
    std::vector<const SessionEvent*> of(const QString& assetID, const std::optional<QUuid>& sourceEventID) const;

  private:
    std::map<QUuid, const SessionEvent*> byID_;
    std::map<QString, std::vector<const SessionEvent*>, Text::Less> byAsset_;
};

/// The first context that one of the events names.
std::optional<QString> firstContextRef(const std::vector<const SessionEvent*>& events);
