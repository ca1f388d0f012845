#pragma once

#include <QString>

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
