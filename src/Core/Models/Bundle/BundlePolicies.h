#pragma once

#include "Core/Json/JSONValue.h"

class JsonMembers;

/// How a recording was captured: made with the recording and carried unchanged into its work bundle.
struct BundleCapturePolicy {
    QString identifier;
    qint64 version = 0;
    QString eventRetention;
    QString assetReuse;
    QString uncertaintyBehavior;
    JSONValue::Object parameters;

    bool operator==(const BundleCapturePolicy&) const = default;
    void describe(JsonMembers& json);
};

/// How the task document of a work bundle was put together; the initial values are the present way.
struct BundleTaskAssemblyPolicy {
    QString identifier = QStringLiteral("brivanta-task-assembly");
    qint64 version = 4;
    QString defaultIntent = QStringLiteral("execute-task-from-demonstration");
    QString recordedExampleBehavior = QStringLiteral("avoid-unrequested-repeat-of-completed-actions");
    QString nextActionBehavior = QStringLiteral("execute-task-as-instructed");
    QString clarificationBehavior = QStringLiteral("start-from-evidence-ask-only-when-runtime-blocked");

    bool operator==(const BundleTaskAssemblyPolicy&) const = default;
    void describe(JsonMembers& json);
};
