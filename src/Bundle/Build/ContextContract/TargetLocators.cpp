#include "Bundle/Build/ContextContract/TargetLocators.h"

#include "Bundle/Build/ContextContract/Payload.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

using Candidates = std::vector<JSONValue::Object>;

Candidates listedBy(const SessionEvent& event) {
    Candidates candidates;
    const auto add = [&](const JSONValue& value) {
        if (value.object()) candidates.push_back(*value.object());
    };
    if (const auto* list = valueIn(event.payload, u"targetLocators"_s).array()) std::ranges::for_each(*list, add);
    add(valueIn(event.payload, u"targetLocator"_s));
    const JSONValue locatorType = u"target.locator"_s;
    if (event.type == u"target.locator" || valueIn(event.payload, u"schema"_s) == locatorType) add(event.payload);
    return candidates;
}

/// Adds what the well-known fields name and the event does not list.
void addNamedByFields(const SessionEvent& event, Candidates& candidates) {
    static const std::vector<std::pair<QString, QString>> kinds{
        {u"workspacePath"_s, u"workspace-path"_s},
        {u"documentPath"_s, u"file-path"_s},
        {u"filePath"_s, u"file.path"_s},
        {u"repositoryPath"_s, u"repository.path"_s},
        {u"url"_s, u"url"_s},
        {u"documentID"_s, u"document.id"_s},
        {u"conversationID"_s, u"conversation.id"_s},
    };
    for (const auto& [field, kind] : kinds) {
        const QString value = textIn(event.payload, field).value_or(QString());
        const bool isListed = std::ranges::any_of(candidates, [&](const JSONValue::Object& candidate) {
            const QString* listed = valueIn(candidate, u"value"_s).string();
            return valueIn(candidate, u"kind"_s) == JSONValue(kind) && listed && Text::sameText(*listed, value);
        });
        if (value.isEmpty() || isListed) continue;
        candidates.push_back({{u"id"_s, u"locator-%1-%2"_s.arg(uuidText(event.id), field)},
                              {u"kind"_s, kind},
                              {u"value"_s, value},
                              {u"field"_s, field}});
    }
}

}  // namespace

std::vector<BundleTargetLocator> TargetLocators::of(const ContextSnapshot& context,
                                                    const std::optional<QUuid>& reportedBy) {
    const auto observed = [&](const TargetLocator& locator) -> BundleTargetLocator {
        return {.id = locator.id,
                .kind = locator.kind,
                .value = locator.value,
                .displayName = locator.displayName,
                .observedAtMs = context.offsetMs,
                .sourceEventID = reportedBy,
                .contextRef = context.id,
                .provenance = u"context-snapshot"_s,
                .attributes = locator.attributes};
    };
    std::vector<BundleTargetLocator> locators;
    std::ranges::transform(context.targetLocators, std::back_inserter(locators), observed);
    return locators;
}

std::vector<BundleTargetLocator> TargetLocators::of(const SessionEvent& event, std::vector<QString>& failures) {
    Candidates candidates = listedBy(event);
    addNamedByFields(event, candidates);

    std::vector<BundleTargetLocator> locators;
    int number = 0;
    for (const JSONValue::Object& candidate : candidates) {
        ++number;
        const QString kind = textIn(candidate, u"kind"_s).value_or(QString());
        const QString value = textIn(candidate, u"value"_s).value_or(QString());
        if (kind.isEmpty() || value.isEmpty()) {
            failures.push_back(u"Target locator on event %1 is missing kind or value"_s.arg(uuidText(event.id)));
            continue;
        }
        locators.push_back({.id = Payload::text(candidate, {u"id"_s, u"locatorId"_s})
                                      .value_or(u"locator-%1-%2"_s.arg(uuidText(event.id), QString::number(number))),
                            .kind = kind,
                            .value = value,
                            .displayName = textIn(candidate, u"displayName"_s),
                            .observedAtMs = event.offsetMs,
                            .sourceEventID = event.id,
                            .contextRef = event.contextRef,
                            .provenance = u"captured-event"_s,
                            .attributes = Payload::attributes(
                                candidate, {u"id"_s, u"locatorId"_s, u"kind"_s, u"value"_s, u"displayName"_s})});
    }
    return locators;
}
