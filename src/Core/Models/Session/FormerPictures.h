#pragma once

#include "Core/Models/Session/SessionEvent.h"

/// In a later version of a task, an event may refer to pictures that only stand for its own, which the first version
/// had no room for: they show another moment. Then its payload still names its own.
struct FormerPictures {
    static inline const QString key = QStringLiteral("formerAssetRefs");

    /// Those that a payload names, or else `present`.
    static std::vector<QString> in(const JSONValue::Object& payload, const std::vector<QString>& present) {
        const JSONValue& named = valueIn(payload, key);
        if (!named.array()) return present;
        std::vector<QString> former;
        for (const JSONValue& picture : *named.array()) {
            if (picture.string()) former.push_back(*picture.string());
        }
        return former;
    }
    static std::vector<QString> of(const SessionEvent& event) { return in(event.payload, event.assetRefs); }
};
