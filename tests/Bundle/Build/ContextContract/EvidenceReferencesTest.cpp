#include "Bundle/Build/ContextContract/EvidenceReferences.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// What is wrong with the references of event 9. In payloads and failures, "#4" stands for the identifier of event 4.
std::vector<QString> faultsOf(const QString& type, QByteArray payload, const std::optional<QString>& context = {}) {
    VantleBundleBuildRequest request;
    request.contexts = {{.id = u"context-1"_s}};
    request.transcript = {{.id = id(1)}};
    request.events = {event(2, u"input.click"_s), event(3, u"focus.stroke"_s), event(4, u"focus.point"_s)};
    for (uint number = 1; number <= 9; ++number) {
        payload.replace("#" + QByteArray::number(number), uuidText(id(number)).toLower().toUtf8());
    }
    request.events.push_back(event(9, type, payload));
    request.events.back().contextRef = context;

    std::vector<QString> failures;
    EvidenceReferences::check(request.events.back(), EvidenceLookup(request), failures);
    for (QString& failure : failures) {
        for (uint number = 1; number <= 9; ++number) {
            failure.replace(uuidText(id(number)), u"#%1"_s.arg(number), Qt::CaseInsensitive);
        }
    }
    return failures;
}

}  // namespace

TEST(EvidenceReferences, OfAnEventMustLeadToTheRightRecords) {
    const std::tuple<QString, QByteArray, std::vector<QString>> cases[] = {
        {u"capture.window-completed"_s, R"({"directiveEventRef": null, "sourceContextRef": null})", {}},
        {u"capture.window-completed"_s,
         R"({"finalScreenObservationEventID": 5, "directiveEventRef": "{#4}"})",
         {u"Event #9 has invalid finalScreenObservationEventID event reference"_s,
          u"Event #9 has invalid directiveEventRef event reference"_s}},
        {u"capture.window-completed"_s,
         R"({"finalScreenObservationEventID": "#4", "directiveEventRef": "#5"})",
         {u"Event #9 finalScreenObservationEventID expects screen.* but references focus.point: #4"_s,
          u"Event #9 references unknown event id in directiveEventRef: #5"_s}},
        {u"speech.note"_s,
         R"({"linkedFocusEventIDs": ["#4", "#3", "#5", "x", 7]})",
         {u"Event #9 field linkedFocusEventIDs[4] must be a string"_s,
          u"Event #9 linkedFocusEventIDs expects focus.point or focus.region but references focus.stroke: #3"_s,
          u"Event #9 references unknown linked focus event: #5"_s, u"Event #9 has invalid linked focus event id: x"_s}},
        {u"clipboard.changed"_s, R"({"sourceContextRef": "context-1"})", {}},
        {u"clipboard.changed"_s,
         R"({"sourceContextRef": "context-2"})",
         {u"Event #9 references unknown source context id: context-2"_s}},
        {u"clipboard.changed"_s, R"({"sourceContextRef": ""})", {u"Event #9 has invalid source context reference"_s}},
        {u"evidence.gap"_s,
         R"({"affectedEventRefs": ["#2", "#5", "x"]})",
         {u"Evidence gap #9 references unknown affected event: #5"_s,
          u"Evidence gap #9 has invalid affected event id: x"_s}},
        {u"speech.segment"_s, R"({"segmentID": "#1"})", {}},
        {u"speech.segment"_s,
         R"({"segmentID": "#2"})",
         {u"Speech event #9 references unknown transcript segment: #2"_s}},
        {u"speech.segment"_s, "{}", {u"Speech event #9 has a missing or invalid transcript segment id"_s}},
    };
    for (const auto& [type, payload, faults] : cases)
        EXPECT_EQ(faultsOf(type, payload), faults) << payload.toStdString();

    EXPECT_THAT(faultsOf(u"page.opened"_s, "{}", u"context-1"_s), IsEmpty());
    EXPECT_THAT(faultsOf(u"page.opened"_s, "{}", u"context-2"_s),
                ElementsAre(u"Event #9 references unknown context id: context-2"_s));
}

TEST(EvidenceReferences, AreFoundInTheAttributesOfActions) {
    const QByteArray payload = R"({"id": "a", "attributes": {
        "inputEventRef": "#2", "clipboardEventRef": "#2", "otherEventRef": "#2", "semanticEventRef": "#9",
        "textEventRef": "never looked at", "wrongEventID": null,
        "steps": [1, {"linkedFocusEventRefs": ["#3", "x", 5], "eventIds": "x"}, [{"lostEventID": "#5"}]],
        "zone": {"lostEventIDs": ["#5"]}}})";
    EXPECT_THAT(
        faultsOf(u"semantic.action"_s, payload),
        ElementsAre(
            u"Semantic action a attribute attributes.clipboardEventRef expects clipboard.changed but references input.click: #2"_s,
            u"Semantic action a attribute attributes.semanticEventRef references its own event"_s,
            u"Semantic action a attribute attributes.steps[1].linkedFocusEventRefs[2] must be a string event reference"_s,
            u"Semantic action a attribute attributes.steps[1].linkedFocusEventRefs expects focus.point or focus.region but references focus.stroke: #3"_s,
            u"Semantic action a attribute attributes.steps[1].linkedFocusEventRefs has invalid event id: x"_s,
            u"Semantic action a attribute attributes.wrongEventID must be a UUID string event reference"_s,
            u"Semantic action a attribute attributes.zone.lostEventIDs references unknown event: #5"_s));
    EXPECT_THAT(faultsOf(u"page.opened"_s, payload), IsEmpty());
}

TEST(EvidenceReferences, OfPlacesAndActionsMustBeInTheContract) {
    VantleBundleBuildRequest request;
    request.contexts = {{.id = u"context-1"_s}};
    request.assets = {{.id = u"screen-e\u0301"_s}};
    BundleContextContract contract{
        .targetLocators = {{.id = u"page"_s, .contextRef = u"context-1"_s}, {.id = u"file"_s, .contextRef = u"lost"_s}},
        .semanticActions = {{.id = u"a"_s,
                             .contextRef = u"lost"_s,
                             .targetLocatorRefs = {u"page"_s, u"gone"_s},
                             .inputAssetRefs = {u"z"_s, u"screen-é"_s},
                             .outputAssetRefs = {u"b"_s},
                             .evidenceAssetRefs = {u"z"_s}}}};
    EvidenceReferences::check(contract, EvidenceLookup(request));
    EXPECT_THAT(contract.failures, ElementsAre(u"Target locator file references unknown context id: lost"_s,
                                               u"Semantic action a references unknown target locator id: gone"_s,
                                               u"Semantic action a references unknown asset id: b"_s,
                                               u"Semantic action a references unknown asset id: z"_s,
                                               u"Semantic action a references unknown context id: lost"_s));
}
