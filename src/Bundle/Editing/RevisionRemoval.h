#pragma once

#include "Bundle/Editing/VantleBundleDraft.h"

#include <map>

/// What goes when a user takes screenshots out of a work bundle.
struct RevisionRemoval {
    using AssetIDs = VantleBundleDraft::AssetIDs;

    /// The screenshots, and all that was made from them or that they stand for.
    AssetIDs removedAssetIDs;
    /// Those among them without which the recording can't be understood.
    AssetIDs requiredRemovedAssetIDs;
    AssetIDs removedPaths;
    /// The events that hold the text read from them.
    std::set<QUuid> removedEventIDs;
    /// The other events that showed them.
    std::set<QUuid> affectedEventIDs;

    explicit RevisionRemoval(const VantleBundleDraft& draft);
};

/// Leads references to the assets of a work bundle to those that its revision still has.
class AssetReferenceResolver {
  public:
    /// Both outlive this object.
    AssetReferenceResolver(const std::vector<AssetRecord>& assets, const RevisionRemoval& removal);

    /// The surviving asset with this id, or the one that stands for it.
    std::optional<QString> resolve(const QString& assetID) const;
    /// Whether the asset that stands for this one shows something else.
    bool hasOnlyStandIn(const QString& assetID) const;
    /// Each survivor once, in the order of first appearance.
    std::vector<QString> resolveAll(const std::vector<QString>& assetIDs) const;

    /// Gives every asset id and path in the value its present form, or says what became of the file. Ids without a
    /// survivor are added to `unresolved`, unless the user removed them.
    JSONValue rewritePayload(JSONValue value, RevisionRemoval::AssetIDs& unresolved) const;

  private:
    QString rewritten(const QString& text, RevisionRemoval::AssetIDs& unresolved) const;

    const RevisionRemoval& removal_;
    std::map<QString, const AssetRecord*, Text::Less> assets_;
    std::map<QString, QString, Text::Less> survivingPaths_;  ///< by the old ones
};
