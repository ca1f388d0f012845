#pragma once

#include "Core/Text/RawValue.h"

#include <QUuid>

class JsonMembers;

/// A possible secret or personal datum noticed in the evidence.
struct RiskFinding {
    enum class Severity { notice, warning, high };

    QString id;
    QString category;  ///< a dotted name, such as "credential.password"
    Severity severity{};
    QString message;  ///< one English sentence
    std::optional<QUuid> eventID;
    std::optional<QString> assetID;

    bool operator==(const RiskFinding&) const = default;
    void describe(JsonMembers& json);
};

template <>
struct RawValues<RiskFinding::Severity> {
    static constexpr std::array texts{"notice", "warning", "high"};
};
