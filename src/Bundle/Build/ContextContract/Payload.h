#pragma once

#include "Core/Models/Session/SessionEvent.h"

#include <QStringList>

/// Reading what collectors wrote into the open-ended part of events.
namespace Payload {

/// The first of these members that is a text.
std::optional<QString> text(const JSONValue::Object& members, const QStringList& keys);

/// The identifier that a text holds.
std::optional<QUuid> uuid(const JSONValue& value);

/// The texts of a list. Whatever else it holds is reported under the name of the list, and so is a value that is none.
std::vector<QString> texts(const JSONValue& list, const QString& name, const QString& expected,
                           std::vector<QString>& failures);
/// The same for a member of the payload, which may be absent.
std::vector<QString> texts(const SessionEvent& event, const QString& key, std::vector<QString>& failures);

/// What an object lists as its "attributes", together with all members that have no meaning of their own.
JSONValue::Object attributes(const JSONValue::Object& members, const QStringList& meaningful);

/// The events that a reported gap in the evidence affects, as far as they are named by valid identifiers.
std::vector<QUuid> affectedEvents(const SessionEvent& gap);

}  // namespace Payload
