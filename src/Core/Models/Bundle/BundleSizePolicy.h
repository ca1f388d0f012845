#pragma once

#include "Core/Text/RawValue.h"

#include <QString>

class JsonMembers;

/// How a finished ZIP compares with the policy.
enum class BundleSizeStatus { withinTarget, aboveTarget, oversize };

template <>
struct RawValues<BundleSizeStatus> {
    static constexpr std::array texts{"withinTarget", "aboveTarget", "oversize"};
};

/// How large a work bundle should be, and from which size on it counts as too large.
struct BundleSizePolicy {
    qint64 targetBytes = 25LL * 1024 * 1024;
    qint64 warningBytes = 50LL * 1024 * 1024;
    std::optional<qint64> agentVisualTargetBytes;  ///< of all pictures; older bundles lack it
    QString behavior = QStringLiteral("adaptive-agent-view; keep-required-and-report-overage; never-silent-drop");

    BundleSizeStatus sizeStatus(qint64 byteSize) const;

    bool operator==(const BundleSizePolicy&) const = default;
    void describe(JsonMembers& json);
};
