#pragma once

#include "Core/Json/JSONValue.h"

class JsonMembers;

/// A rectangle in global desktop coordinates: y grows downwards.
struct ScreenRect {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
    quint32 displayID = 0;  ///< the display that holds its centre

    bool operator==(const ScreenRect&) const = default;
    void describe(JsonMembers& json);
};

/// One way to find again what the user worked on.
struct TargetLocator {
    QString id;
    QString kind;   ///< "app-bundle", "window-title", "url", "file-path", "workspace-path" and others
    QString value;  ///< the identifier, title, address or path itself
    std::optional<QString> displayName;
    JSONValue::Object attributes;

    bool operator==(const TargetLocator&) const = default;
    void describe(JsonMembers& json);
};

/// What the user was looking at at one moment. Events point to it with their `contextRef`.
struct ContextSnapshot {
    QString id;
    qint64 offsetMs = 0;
    std::optional<QString> applicationName;
    std::optional<QString> bundleIdentifier;
    std::optional<QString> windowTitle;
    std::optional<ScreenRect> windowFrame;
    std::optional<QString> url;
    std::optional<QString> documentPath;
    std::optional<QString> workspacePath;
    std::vector<TargetLocator> targetLocators;  ///< older documents lack the member: read as empty

    bool operator==(const ContextSnapshot&) const = default;
    void describe(JsonMembers& json);
};

/// How events and actions refer to the place where they happened, and to what was there; nothing when it is unknown.
std::optional<QString> contextRef(const std::optional<ContextSnapshot>& place);
std::vector<QString> targetLocatorRefs(const std::optional<ContextSnapshot>& place);
