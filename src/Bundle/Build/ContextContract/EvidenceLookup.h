#pragma once

#include "Core/Models/Bundle/VantleBundleBuildRequest.h"

#include <QHash>
#include <QSet>

/// Finds what the references in a recording point to.
class EvidenceLookup {
  public:
    /// The request must outlive it.
    explicit EvidenceLookup(const VantleBundleBuildRequest& request);

    /// Null when there is none.
    const SessionEvent* event(const QUuid& id) const { return events_.value(id); }
    const BundleAssetSource* asset(const QString& id) const;

    bool hasContext(const QString& id) const;
    bool hasSegment(const QUuid& id) const { return segments_.contains(id); }

  private:
    QHash<QUuid, const SessionEvent*> events_;
    QHash<QString, const BundleAssetSource*> assets_;
    QSet<QString> contexts_;
    QSet<QUuid> segments_;
};
