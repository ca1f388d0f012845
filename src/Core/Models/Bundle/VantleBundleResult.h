#pragma once

#include "Core/Models/Bundle/BundleSizePolicy.h"
#include "Core/Models/Session/SessionCompleteness.h"

#include <QUuid>

#include <vector>

class JsonMembers;

/// What a successful build returns.
struct VantleBundleResult {
    QUuid bundleID;
    QString zipPath;  ///< absolute; stored as the address "zipURL"
    qint64 byteSize = 0;
    BundleSizeStatus sizeStatus{};
    SessionCompleteness completeness{};
    qint64 riskCount = 0;
    qint64 sessionDurationMs = 0;  ///< 0 when unknown

    bool operator==(const VantleBundleResult&) const = default;
    void describe(JsonMembers& json);
};

/// What deriving a new revision from a stored work bundle returns.
struct VantleBundleRevisionResult {
    QUuid bundleID;
    QString zipPath;  ///< absolute; stored as the address "zipURL"
    qint64 byteSize = 0;
    QString title;
    qint64 riskCount = 0;
    qint64 sessionDurationMs = 0;
    QUuid sourceBundleID;
    QString sourceArchiveSHA256;
    std::vector<QString> removedAssetIDs;
    std::vector<QString> requiredRemovedAssetIDs;
    std::vector<QString> supplementAssetIDs;
    SessionCompleteness completeness{};

    bool operator==(const VantleBundleRevisionResult&) const = default;
    void describe(JsonMembers& json);
};
