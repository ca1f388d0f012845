#include "Bundle/Build/ContextContract/SemanticActions.h"

#include "Bundle/Build/BundlePrivacyFilter.h"
#include "Bundle/Build/ContextContract/Payload.h"
#include "Bundle/Build/ContextContract/VisibleStates.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Uuid.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool isVisibleState(const SessionEvent& event) { return event.type == VisibleStates::eventType; }

/// What a key press in an older recording did; nothing when it only typed.
std::optional<QString> navigationKind(const SessionEvent& event) {
    static const QStringList keys{u"tab"_s,        u"home"_s,        u"end"_s,      u"page-up"_s,   u"page-down"_s,
                                  u"arrow-left"_s, u"arrow-right"_s, u"arrow-up"_s, u"arrow-down"_s};
    const QString key = textIn(event.payload, u"key"_s).value_or(QString()).toLower();
    if (key == u"escape") return SemanticAction::dismiss;
    return keys.contains(key) ? std::optional(SemanticAction::navigation) : std::nullopt;
}

bool comesFromKeyboard(const SessionEvent& event) {
    if (event.type == u"input.key" || event.type.startsWith(u"keyboard.")) return true;
    const QString trigger = textIn(event.payload, u"trigger"_s).value_or(QString()).toLower();
    return event.source == CaptureChannel::interaction &&
           (trigger.startsWith(u"command-") || trigger == u"keyboard-shortcut" || trigger == u"keyboard-navigation");
}

QString kindOf(const SessionEvent& event) {
    if (isVisibleState(event)) return VisibleStates::actionKind;
    if (event.type == u"input.key") return navigationKind(event).value_or(SemanticAction::navigation);
    return Payload::text(event.payload, {u"kind"_s, u"actionType"_s}).value_or(event.type);
}

JSONValue::Object attributesOf(const SessionEvent& event, std::vector<QString>& failures) {
    if (event.payload.contains(u"attributes"_s) && !valueIn(event.payload, u"attributes"_s).object()) {
        failures.push_back(u"Semantic action %1 has non-object attributes"_s.arg(SemanticAction::idOf(event)));
    }
    JSONValue::Object attributes = Payload::attributes(
        event.payload, {u"schema"_s, u"id"_s, u"actionId"_s, u"kind"_s, u"actionType"_s, u"targetLocatorRefs"_s,
                        u"inputAssetRefs"_s, u"outputAssetRefs"_s, u"evidenceAssetRefs"_s});
    if (!isVisibleState(event)) return SemanticActions::withoutTypedText(event, std::move(attributes));
    attributes[u"schema"_s] = VisibleStates::schema;
    return attributes;
}

}  // namespace

bool SemanticActions::isAction(const SessionEvent& event) {
    if (event.type == u"input.key") return navigationKind(event).has_value();
    if (event.type.startsWith(u"keyboard.")) return false;
    static const QStringList families{u"input."_s, u"pointer."_s,    u"clipboard."_s,
                                      u"focus."_s, u"navigation."_s, u"search."_s};
    return isVisibleState(event) || event.type == SemanticAction::eventType ||
           textIn(event.payload, u"schema"_s) == u"semantic.action" ||
           std::ranges::any_of(families, [&](const QString& family) { return event.type.startsWith(family); });
}

BundleSemanticAction SemanticActions::of(const SessionEvent& event, std::vector<QString>& failures) {
    BundleSemanticAction action{.id = SemanticAction::idOf(event),
                                .kind = kindOf(event),
                                .occurredAtMs = event.offsetMs,
                                .sourceEventID = event.id,
                                .contextRef = event.contextRef,
                                .evidenceAssetRefs = event.assetRefs,
                                .attributes = attributesOf(event, failures)};
    if (event.payload.contains(u"evidenceAssetRefs"_s)) {
        action.evidenceAssetRefs = Payload::texts(event, u"evidenceAssetRefs"_s, failures);
    }
    action.targetLocatorRefs = Payload::texts(event, u"targetLocatorRefs"_s, failures);
    action.inputAssetRefs = Payload::texts(event, u"inputAssetRefs"_s, failures);
    action.outputAssetRefs = Payload::texts(event, u"outputAssetRefs"_s, failures);
    return action;
}

std::set<QUuid> SemanticActions::explainedEvents(const std::vector<BundleSemanticAction>& actions) {
    std::set<QUuid> explained;
    for (const BundleSemanticAction& action : actions) {
        for (const QString& key : {SemanticAction::inputEvent, SemanticAction::clipboardEvent}) {
            const QString* event = valueIn(action.attributes, key).string();
            if (const auto id = event ? uuidFromText(*event) : std::nullopt) explained.insert(*id);
        }
    }
    return explained;
}

bool SemanticActions::isInOtherWindow(const BundleSemanticAction& action) {
    return valueIn(action.attributes, SemanticAction::elementWindow).string() ||
           valueIn(action.attributes, u"accessibilityError"_s) == JSONValue(u"focus-owner-changed"_s);
}

namespace {

/// As the attributes with these names tell it.
SemanticActions::Element element(const JSONValue::Object& attributes, const QString& roleKey, const QString& nameKey) {
    static const QStringList containers{u"desktop frame"_s, u"document frame"_s,   u"filler"_s,        u"form"_s,
                                        u"frame"_s,         u"glass pane"_s,       u"grouping"_s,      u"invalid"_s,
                                        u"landmark"_s,      u"layered pane"_s,     u"page tab list"_s, u"panel"_s,
                                        u"root pane"_s,     u"scroll pane"_s,      u"section"_s,       u"split pane"_s,
                                        u"title bar"_s,     u"redundant object"_s, u"unknown"_s,       u"viewport"_s,
                                        u"window"_s,        u"AXWebArea"_s,        u"document web"_s};
    SemanticActions::Element element{textIn(attributes, roleKey), textIn(attributes, nameKey)};
    // Some toolkits know of nothing in their windows where it lies. Then the window is all that is told.
    if (element.role == u"window") return {};
    if (!element.name && element.role && containers.contains(*element.role)) element.role.reset();
    if (element.role == u"AXWebArea") element.role = u"web page"_s;
    return element;
}

/// Who clicks into a list means something in it. Some programs can't tell what, but only what the list is called.
SemanticActions::Element withoutTitleOfList(SemanticActions::Element element) {
    static const QStringList lists{u"list"_s, u"table"_s, u"tree"_s, u"tree table"_s};
    if (element.role && lists.contains(*element.role)) element.name.reset();
    return element;
}

}  // namespace

bool SemanticActions::isRepeatedClick(const BundleSemanticAction& action) {
    return valueIn(action.attributes, SemanticAction::clickCount).wholeNumber().value_or(1) > 1;
}

SemanticActions::Element SemanticActions::elementOf(const JSONValue::Object& attributes) {
    return withoutTitleOfList(element(attributes, SemanticAction::elementRole, SemanticAction::elementName));
}

SemanticActions::Element SemanticActions::dropTargetOf(const JSONValue::Object& attributes) {
    return element(attributes, SemanticAction::dropRole, SemanticAction::dropName);
}

SemanticActions::Element SemanticActions::menuOwnerOf(const JSONValue::Object& attributes) {
    return withoutTitleOfList(element(attributes, SemanticAction::menuOwnerRole, SemanticAction::menuOwnerName));
}

JSONValue::Object SemanticActions::withoutTypedText(const SessionEvent& event, JSONValue::Object attributes) {
    return BundlePrivacyFilter::privacyFilteredPayload(std::move(attributes), comesFromKeyboard(event));
}
