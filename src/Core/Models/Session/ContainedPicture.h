#pragma once

#include "Core/Models/Session/SessionEvent.h"

/// Tells of two pictures of typed text that the later one still shows all of the earlier, so that nobody has to look at
/// both. The payload of an event.
struct ContainedPicture {
    static inline const QString eventType = QStringLiteral("screen.contained-picture");

    QString earlier, later;  ///< ids of their assets

    JSONValue::Object payload() const {
        return {{QStringLiteral("assetRef"), earlier}, {QStringLiteral("containedIn"), later}};
    }
    static std::optional<ContainedPicture> of(const SessionEvent& event) {
        const QString* earlier = valueIn(event.payload, QStringLiteral("assetRef")).string();
        const QString* later = valueIn(event.payload, QStringLiteral("containedIn")).string();
        if (event.type != eventType || !earlier || !later) return std::nullopt;
        if (*earlier == *later) return std::nullopt;  // in a revision, which has only the later one
        return ContainedPicture{*earlier, *later};
    }
};
