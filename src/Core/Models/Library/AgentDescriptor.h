#pragma once

#include "Core/Text/RawValue.h"

#include <vector>

class JsonMembers;

/// One desktop AI agent application, known to this system or added by the user.
struct AgentDescriptor {
    /// How far a delivery to this agent can be automated.
    enum class Capability { automaticPasteAttempt, genericLaunch, unavailable };

    QString id;
    QString displayName;
    QString bundleIdentifier;
    std::vector<QString> alternateBundleIdentifiers;
    Capability capability{};
    std::optional<QString> targetMode;  ///< a delivery mode that only this agent has
    bool isCustom = false;              ///< added by the user

    bool operator==(const AgentDescriptor&) const = default;
    void describe(JsonMembers& json);
};

template <>
struct RawValues<AgentDescriptor::Capability> {
    static constexpr std::array texts{"automaticPasteAttempt", "genericLaunch", "unavailable"};
};
