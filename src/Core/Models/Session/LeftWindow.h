#pragma once

#include "Core/Models/Session/SessionEvent.h"

#include <algorithm>

/// Tells of a window that the user has left how it looked last: its event refers to the pictures.
struct LeftWindow {
    static inline const QString eventType = QStringLiteral("window.left");

    /// All contexts of that stay in the window, in the order of time. Typing alone may change a title, and so the
    /// context.
    std::vector<QString> contextRefs;

    JSONValue::Object payload() const {
        return {{QStringLiteral("contextRefs"), JSONValue::Array(contextRefs.begin(), contextRefs.end())}};
    }
    static std::optional<LeftWindow> of(const SessionEvent& event) {
        if (event.type != eventType || !event.contextRef) return std::nullopt;
        LeftWindow window;
        for (const JSONValue& context : valueIn(event.payload, QStringLiteral("contextRefs")).elements()) {
            if (context.string()) window.contextRefs.push_back(*context.string());
        }
        if (!window.has(event.contextRef)) window.contextRefs.push_back(*event.contextRef);
        return window;
    }

    bool has(const std::optional<QString>& contextRef) const {
        return contextRef && std::ranges::count(contextRefs, *contextRef) > 0;
    }
};
