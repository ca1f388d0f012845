#include "Capture/Accessibility/AccessibilityReadPolicy.h"

#include "Core/Json/JsonRecord.h"

const AccessibilityReadPolicy AccessibilityReadPolicy::current{
    .identifier = QStringLiteral("brivanta.ax-bounded-read"),
    .messageTimeoutMs = 200,
    .operationTimeoutMs = 1200,
    .maximumDepth = 1,
    .maximumNodeCount = 16,
    .maximumChildrenPerNode = 12,
    .maximumActionsPerNode = 16,
    .maximumStringLength = 4096,
};

const AccessibilityReadPolicy AccessibilityReadPolicy::click{
    .identifier = QStringLiteral("brivanta.click-ax-bounded-read"),
    .messageTimeoutMs = 200,
    .operationTimeoutMs = 600,
    .maximumDepth = 0,
    .maximumNodeCount = 1,
    .maximumChildrenPerNode = 0,
    .maximumActionsPerNode = 5,
    .maximumStringLength = 200,
    .endsWithLabel = true,
};

const AccessibilityReadPolicy AccessibilityReadPolicy::field = [] {
    AccessibilityReadPolicy policy = click;
    policy.identifier = QStringLiteral("brivanta.field-ax-bounded-read");
    policy.maximumActionsPerNode = 0;
    policy.isForFields = true;
    return policy;
}();

const AccessibilityReadPolicy AccessibilityReadPolicy::agentDelivery{
    .identifier = QStringLiteral("brivanta.agent-ax-bounded-read"),
    .messageTimeoutMs = 75,
    .operationTimeoutMs = 600,
    .maximumDepth = 8,
    .maximumNodeCount = 128,
    .maximumChildrenPerNode = 24,
    .maximumActionsPerNode = 0,
    .maximumStringLength = 4096,
};

void AccessibilityReadPolicy::describe(JsonMembers& json) {
    json.member("identifier", identifier);
    json.member("version", version);
    json.member("messageTimeoutMs", messageTimeoutMs);
    json.member("operationTimeoutMs", operationTimeoutMs);
    json.member("maximumDepth", maximumDepth);
    json.member("maximumNodeCount", maximumNodeCount);
    json.member("maximumChildrenPerNode", maximumChildrenPerNode);
    json.member("maximumActionsPerNode", maximumActionsPerNode);
    json.member("maximumStringLength", maximumStringLength);
}
