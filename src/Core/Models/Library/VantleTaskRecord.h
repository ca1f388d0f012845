#pragma once

#include "Core/Models/Session/SessionCompleteness.h"
#include "Core/Time/Date.h"

#include <QString>
#include <QUuid>

#include <map>
#include <optional>
#include <vector>

class JsonMembers;

/// Where the work that an agent is asked to do should land.
struct VantleDeliveryContext {
    std::optional<QString> workspacePath;
    std::optional<QString> targetFilePath;
    /// Further targets, flattened: "locator.1.id", "locator.1.kind", "locator.1.value", "locator.2.id" …
    std::map<QString, QString> targetLocatorHints;
    std::vector<QString> observedContextRefs;  ///< the contexts seen at the destination, in time order

    bool operator==(const VantleDeliveryContext&) const = default;
    void describe(JsonMembers& json);
};

enum class VantleTaskTitleOrigin { automatic, userProvided };

template <>
struct RawValues<VantleTaskTitleOrigin> {
    static constexpr std::array texts{"automatic", "userProvided"};
};

/// One task of the library: a stored work bundle and what the list shows of it.
struct VantleTaskRecord {
    QUuid id;  ///< the bundle's identity as well
    QString title;
    Date createdAt;
    QString zipFileName;  ///< in the library folder
    qint64 byteSize = 0;
    SessionCompleteness completeness{};
    qint64 riskCount = 0;
    qint64 sessionDurationMs = 0;
    // Older libraries lack the rest; absent means unknown.
    std::optional<VantleDeliveryContext> deliveryContext;
    std::optional<QString> bundleFormatVersion;
    std::optional<QUuid> parentTaskID;  ///< the task that this one revises
    std::optional<qint64> revisionNumber;
    std::optional<VantleTaskTitleOrigin> titleOrigin;

    /// The only name under which the library takes a task's archive.
    static QString archiveName(const QUuid& id);

    /// The number of a revision made from this task: 2 for the first one, and always higher than those that its
    /// recording has among the `known` tasks.
    qint64 nextRevisionNumber(const std::vector<VantleTaskRecord>& known) const;

    bool operator==(const VantleTaskRecord&) const = default;
    void describe(JsonMembers& json);
};
