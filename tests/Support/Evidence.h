#pragma once

#include "Core/Json/JsonRecord.h"
#include "Core/Models/Session/SessionEvent.h"
#include "Core/Uuid.h"

/// An identifier that can be told from others: "0000002A-0000-0000-0000-000000000000" for 42.
inline QUuid id(uint number) { return {number, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}; }

/// The event with this identifier, recorded as this one and at this second.
inline SessionEvent event(uint number, const QString& type, const QByteArray& payload = "{}") {
    return {.id = id(number),
            .seq = number,
            .type = type,
            .offsetMs = qint64{number} * 1000,
            .payload = fromJson<JSONValue::Object>(payload)};
}
