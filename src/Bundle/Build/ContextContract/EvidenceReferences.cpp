#include "Bundle/Build/ContextContract/EvidenceReferences.h"

#include "Bundle/Build/ContextContract/Payload.h"
#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <QStringList>

#include <algorithm>
#include <set>

using namespace Qt::StringLiterals;

namespace {

/// How failures speak of one reference to another event.
struct Wording {
    QString subject;    ///< what holds the reference
    QString malformed;  ///< the whole text for a reference that is no identifier
    QString unknown;    ///< the text for a reference to no event, up to the reference itself
};

/// The types of event that an attribute may refer to, as failures name them; empty when any will do.
QString typesExpectedBy(const QString& attribute) {
    static const std::map<QString, QString> types{{SemanticAction::inputEvent, u"input.*"_s},
                                                  {SemanticAction::clipboardEvent, u"clipboard.changed"_s},
                                                  {u"semanticEventRef"_s, SemanticAction::eventType},
                                                  {u"directiveEventRef"_s, u"capture.directive"_s},
                                                  {u"linkedFocusEventIDs"_s, u"focus.point or focus.region"_s},
                                                  {u"linkedFocusEventRefs"_s, u"focus.point or focus.region"_s}};
    const auto found = types.find(attribute);
    return found == types.end() ? QString() : found->second;
}

bool isExpected(const QString& type, const QString& expected) {
    const QStringList types = expected.split(u" or "_s);
    return expected.isEmpty() || std::ranges::any_of(types, [&](const QString& one) {
               return one.endsWith(u'*') ? type.startsWith(one.chopped(1)) : type == one;
           });
}

/// Checks the references that one event holds.
class EventCheck {
  public:
    EventCheck(const SessionEvent& event, const EvidenceLookup& recording, std::vector<QString>& failures)
        : event_(event), name_(u"Event "_s + uuidText(event.id)), recording_(recording), failures_(failures) {}

    void run() {
        checkContext();
        if (event_.type == SessionEvent::gapType) checkAffectedEvents();
        checkPayloadReference(u"finalScreenObservationEventID"_s, u"screen.*"_s);
        checkPayloadReference(u"directiveEventRef"_s, u"capture.directive"_s);
        checkLinkedMarkers();
        checkActionAttributes();
        checkSourceContext();
        if (event_.type == u"speech.segment") checkSpokenSegment();
    }

  private:
    void fail(const QString& text) { failures_.push_back(text); }

    void checkContext() {
        if (!event_.contextRef || recording_.hasContext(*event_.contextRef)) return;
        fail(u"%1 references unknown context id: %2"_s.arg(name_, *event_.contextRef));
    }

    void checkEvent(const JSONValue& reference, const QString& expected, const Wording& wording) {
        const auto id = Payload::uuid(reference);
        if (!id) return fail(wording.malformed);
        const QString& text = *reference.string();
        const SessionEvent* target = recording_.event(*id);
        if (!target) return fail(wording.unknown + text);
        if (isExpected(target->type, expected)) return;
        fail(u"%1 expects %2 but references %3: %4"_s.arg(wording.subject, expected, target->type, text));
    }

    void checkAffectedEvents() {
        const QString gap = u"Evidence gap "_s + uuidText(event_.id);
        for (const QString& reference : Payload::texts(event_, u"affectedEventRefs"_s, failures_)) {
            checkEvent(reference, {},
                       {.subject = gap,
                        .malformed = gap + u" has invalid affected event id: "_s + reference,
                        .unknown = gap + u" references unknown affected event: "_s});
        }
    }

    void checkPayloadReference(const QString& key, const QString& expected) {
        const JSONValue& reference = valueIn(event_.payload, key);
        if (reference.isNull()) return;
        checkEvent(reference, expected,
                   {.subject = u"%1 %2"_s.arg(name_, key),
                    .malformed = u"%1 has invalid %2 event reference"_s.arg(name_, key),
                    .unknown = u"%1 references unknown event id in %2: "_s.arg(name_, key)});
    }

    void checkLinkedMarkers() {
        const QString key = u"linkedFocusEventIDs"_s;
        for (const QString& reference : Payload::texts(event_, key, failures_)) {
            checkEvent(reference, typesExpectedBy(key),
                       {.subject = u"%1 %2"_s.arg(name_, key),
                        .malformed = u"%1 has invalid linked focus event id: %2"_s.arg(name_, reference),
                        .unknown = name_ + u" references unknown linked focus event: "_s});
        }
    }

    void checkActionAttributes() {
        const auto* attributes = valueIn(event_.payload, u"attributes"_s).object();
        if (!attributes || !SemanticActions::isAction(event_)) return;
        checkAttributes(SemanticActions::withoutTypedText(event_, *attributes),
                        u"Semantic action %1 attribute attributes"_s.arg(SemanticAction::idOf(event_)));
    }

    /// Fields that refer to events are known by the end of their name.
    void checkAttributes(const JSONValue::Object& attributes, const QString& parent) {
        for (const auto& [key, value] : attributes) {
            const QString name = parent + u'.' + key;
            if (key.endsWith(u"EventRef") || key.endsWith(u"EventID")) {
                checkAttribute(value, key, name, name + u" must be a UUID string event reference"_s);
            } else if (key.endsWith(u"EventRefs") || key.endsWith(u"EventIDs")) {
                for (const QString& reference : Payload::texts(value, name, u"a string event reference"_s, failures_)) {
                    checkAttribute(reference, key, name, name + u" has invalid event id: "_s + reference);
                }
            } else if (const auto* members = value.object()) {
                checkAttributes(*members, name);
            } else if (const auto* elements = value.array()) {
                for (std::size_t i = 0; i < elements->size(); ++i) {
                    if (const auto* element = elements->at(i).object()) {
                        checkAttributes(*element, u"%1[%2]"_s.arg(name, QString::number(i)));
                    }
                }
            }
        }
    }

    void checkAttribute(const JSONValue& reference, const QString& key, const QString& name, const QString& malformed) {
        if (Payload::uuid(reference) == event_.id) {
            fail(name + u" references its own event"_s);
        } else {
            checkEvent(reference, typesExpectedBy(key),
                       {.subject = name, .malformed = malformed, .unknown = name + u" references unknown event: "_s});
        }
    }

    void checkSourceContext() {
        const JSONValue& reference = valueIn(event_.payload, u"sourceContextRef"_s);
        if (reference.isNull()) return;
        const QString* id = reference.string();
        if (!id || id->isEmpty()) {
            fail(name_ + u" has invalid source context reference"_s);
        } else if (!recording_.hasContext(*id)) {
            fail(u"%1 references unknown source context id: %2"_s.arg(name_, *id));
        }
    }

    void checkSpokenSegment() {
        const QString name = u"Speech event "_s + uuidText(event_.id);
        const JSONValue& reference = valueIn(event_.payload, u"segmentID"_s);
        const auto id = Payload::uuid(reference);
        if (!id) {
            fail(name + u" has a missing or invalid transcript segment id"_s);
        } else if (!recording_.hasSegment(*id)) {
            fail(u"%1 references unknown transcript segment: %2"_s.arg(name, *reference.string()));
        }
    }

    const SessionEvent& event_;
    const QString name_;
    const EvidenceLookup& recording_;
    std::vector<QString>& failures_;
};

}  // namespace

void EvidenceReferences::check(const SessionEvent& event, const EvidenceLookup& recording,
                               std::vector<QString>& failures) {
    EventCheck(event, recording, failures).run();
}

void EvidenceReferences::check(BundleContextContract& contract, const EvidenceLookup& recording) {
    const auto checkContext = [&](const QString& name, const std::optional<QString>& context) {
        if (!context || recording.hasContext(*context)) return;
        contract.failures.push_back(u"%1 references unknown context id: %2"_s.arg(name, *context));
    };

    std::set<QString, Text::Less> locators;
    for (const BundleTargetLocator& locator : contract.targetLocators) {
        locators.insert(locator.id);
        checkContext(u"Target locator "_s + locator.id, locator.contextRef);
    }
    for (const BundleSemanticAction& action : contract.semanticActions) {
        const QString name = u"Semantic action "_s + action.id;
        for (const QString& locator : action.targetLocatorRefs) {
            if (locators.contains(locator)) continue;
            contract.failures.push_back(u"%1 references unknown target locator id: %2"_s.arg(name, locator));
        }
        std::set<QString, Text::Less> assets;
        for (const auto* list : {&action.inputAssetRefs, &action.outputAssetRefs, &action.evidenceAssetRefs}) {
            assets.insert(list->begin(), list->end());
        }
        for (const QString& asset : assets) {
            if (recording.asset(asset) || asset == removedByUser) continue;
            contract.failures.push_back(u"%1 references unknown asset id: %2"_s.arg(name, asset));
        }
        checkContext(name, action.contextRef);
    }
}
