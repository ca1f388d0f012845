#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"

#include "Bundle/Build/ContextContract/EvidenceReferences.h"
#include "Bundle/Build/ContextContract/SemanticActions.h"
#include "Bundle/Build/ContextContract/TargetLocators.h"
#include "Bundle/Build/ContextContract/VisibleStates.h"
#include "Core/Text/Canonical.h"
#include "Core/Uuid.h"

#include <algorithm>
#include <map>
#include <set>

using namespace Qt::StringLiterals;

namespace {

template <typename Record>
using ByID = std::map<QString, Record, Text::Less>;

template <typename Record>
std::vector<Record> valuesOf(const ByID<Record>& records) {
    std::vector<Record> values;
    for (const auto& [id, record] : records) values.push_back(record);
    return values;
}

/// Collects places and actions, each under an id of its own.
class Collection {
  public:
    explicit Collection(const EvidenceLookup& recording) : recording_(recording) {}

    /// Of the contexts that show a place, the first one counts.
    void add(const ContextSnapshot& context, const std::optional<QUuid>& reportedBy) {
        addLocators(TargetLocators::of(context, reportedBy), u"in context "_s + context.id, /*replaceKnown*/ false);
    }

    /// Of the events that name a place, the last one counts, and more than any context.
    void add(const SessionEvent& event) {
        if (event.type == VisibleStates::eventType) {
            if (VisibleStates::validate(event, recording_, failures_)) addAction(event);
        } else if (claimsVisibleState(event)) {
            failures_.push_back(
                u"Event %1 claims the reserved visible-state kind without a validated screen observation"_s.arg(
                    uuidText(event.id)));
        } else {
            addLocators(TargetLocators::of(event, failures_), u"on event "_s + uuidText(event.id),
                        /*replaceKnown*/ true);
            if (SemanticActions::isAction(event)) addAction(event);
        }
    }

    BundleContextContract contract() const {
        BundleContextContract contract{valuesOf(locators_), valuesOf(actions_), failures_};
        // They come sorted by id, which decides between those of the same time.
        std::ranges::stable_sort(contract.targetLocators, {}, &BundleTargetLocator::observedAtMs);
        std::ranges::stable_sort(contract.semanticActions, {}, &BundleSemanticAction::occurredAtMs);
        return contract;
    }

  private:
    static bool claimsVisibleState(const SessionEvent& event) {
        const JSONValue visibleState = VisibleStates::actionKind;
        return valueIn(event.payload, u"kind"_s) == visibleState ||
               valueIn(event.payload, u"actionType"_s) == visibleState;
    }

    void addLocators(const std::vector<BundleTargetLocator>& locators, const QString& place, bool replaceKnown) {
        std::set<QString, Text::Less> seen;
        for (const BundleTargetLocator& locator : locators) {
            if (!seen.insert(locator.id).second) {
                failures_.push_back(u"Duplicate target locator id %1: %2"_s.arg(place, locator.id));
            }
            BundleTargetLocator& known = locators_.emplace(locator.id, locator).first->second;
            if (!Text::sameText(known.kind, locator.kind) || !Text::sameText(known.value, locator.value)) {
                failures_.push_back(u"Conflicting target locator id: "_s + locator.id);
            } else if (replaceKnown) {
                known = locator;
            }
        }
    }

    void addAction(const SessionEvent& event) {
        const BundleSemanticAction action = SemanticActions::of(event, failures_);
        const BundleSemanticAction& known = actions_.emplace(action.id, action).first->second;
        if (known != action) failures_.push_back(u"Conflicting semantic action id: "_s + action.id);
    }

    const EvidenceLookup& recording_;
    ByID<BundleTargetLocator> locators_;
    ByID<BundleSemanticAction> actions_;
    std::vector<QString> failures_;
};

}  // namespace

BundleContextContract BundleContextContractBuilder::extract(const BundledRecording& recording) {
    const std::vector<SessionEvent>& events = recording->events;
    ByID<std::optional<QUuid>> reports;
    for (const SessionEvent& event : events) {
        if (event.type == SessionEvent::contextType && event.contextRef) reports.emplace(*event.contextRef, event.id);
    }

    const EvidenceLookup lookup(*recording);
    Collection collection(lookup);
    for (const ContextSnapshot& context : recording->contexts) collection.add(context, reports[context.id]);
    for (const SessionEvent& event : events) collection.add(event);

    BundleContextContract contract = collection.contract();
    for (const SessionEvent& event : events) EvidenceReferences::check(event, lookup, contract.failures);
    EvidenceReferences::check(contract, lookup);
    contract.failures = Text::withoutRepeats(contract.failures);
    return contract;
}
