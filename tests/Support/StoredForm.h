#pragma once

#include "Core/Json/JsonRecord.h"

#include <functional>

namespace StoredForm {

void expect(const char* sample, const std::function<QJsonValue(const QJsonValue&)>& rewrite);

}  // namespace StoredForm

/// Checks a record against a stored sample that has all of its members: it is read and written unchanged, a wrong
/// type is refused everywhere, and only the members marked in the sample may be absent or null:
///
///     "endedAt?": …         optional: left out when absent
///     "targetLocators+": …  absent reads as an empty list
///     "payload*": …         required, with a content of its own that is not looked into
template <typename Record>
void expectStoredForm(const char* sample) {
    StoredForm::expect(sample, [](const QJsonValue& json) { return toJson(fromJson<Record>(json)); });
}
