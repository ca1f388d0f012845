#include "Bundle/Build/ContextContract/BundleContextContractBuilder.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

SessionEvent in(const QString& context, SessionEvent event) {
    event.contextRef = context;
    return event;
}

ContextSnapshot context(const QString& id, qint64 offsetMs, const std::vector<TargetLocator>& locators) {
    return {.id = id, .offsetMs = offsetMs, .targetLocators = locators};
}

BundleContextContract extract(const VantleBundleBuildRequest& request) {
    return BundleContextContractBuilder::extract(BundledRecording(request));
}

std::vector<QString> idsOf(const auto& records) {
    std::vector<QString> ids;
    std::ranges::transform(records, std::back_inserter(ids), [](const auto& record) { return record.id; });
    return ids;
}

}  // namespace

TEST(BundleContextContract, AccountsForAnOrdinaryRecording) {
    VantleBundleBuildRequest request;
    request.contexts = {context(u"context-001"_s, 900,
                                {{.id = u"target-file"_s, .kind = u"file-path"_s, .value = u"/home/李/报价.ods"_s}})};
    request.assets = {{.id = u"screen-1"_s}, {.id = u"copy-1"_s}};
    request.transcript = {{.id = id(100)}};
    request.events = {
        in(u"context-001"_s, event(1, u"context.snapshot"_s, R"({
            "applicationName": "Calc", "url": null, "documentPath": "/home/李/报价.ods", "targetLocators": [
                {"id": "target-file", "kind": "file-path", "value": "/home/李/报价.ods", "displayName": "报价.ods",
                 "attributes": {"strength": "strong"}}]})")),
        in(u"context-001"_s, event(2, u"input.click"_s, R"({"button": 0, "targetLocatorRefs": ["target-file"]})")),
        in(u"context-001"_s, event(3, u"semantic.action"_s, R"({
            "schema": "semantic.action/1", "actionId": "click", "kind": "activate", "trigger": "pointer-click",
            "targetLocatorRefs": ["target-file"], "inputAssetRefs": [], "outputAssetRefs": [],
            "evidenceAssetRefs": ["screen-1"],
            "attributes": {"inputEventRef": "00000002-0000-0000-0000-000000000000", "point": {"x": 1}}})")),
        in(u"context-001"_s, event(4, u"clipboard.changed"_s, R"({"sourceContextRef": "context-001"})")),
        event(5, u"capture.directive"_s, R"({"referentId": null})"),
        event(6, u"capture.window-completed"_s, R"({"directiveEventRef": "00000005-0000-0000-0000-000000000000"})"),
        event(7, u"speech.segment"_s, R"({"segmentID": "00000064-0000-0000-0000-000000000000"})"),
        event(8, u"evidence.gap"_s, R"({"affectedEventRefs": ["00000004-0000-0000-0000-000000000000"]})"),
    };
    request.events[3].assetRefs = {u"copy-1"_s};
    std::ranges::reverse(request.events);

    const BundleContextContract contract = extract(request);
    EXPECT_THAT(contract.failures, IsEmpty());
    EXPECT_THAT(contract.targetLocators,
                ElementsAre(BundleTargetLocator{.id = u"target-file"_s,
                                                .kind = u"file-path"_s,
                                                .value = u"/home/李/报价.ods"_s,
                                                .displayName = u"报价.ods"_s,
                                                .observedAtMs = 1000,
                                                .sourceEventID = id(1),
                                                .contextRef = u"context-001"_s,
                                                .provenance = u"captured-event"_s,
                                                .attributes = {{u"strength"_s, u"strong"_s}}}));
    ASSERT_THAT(idsOf(contract.semanticActions),
                ElementsAre(u"action-"_s + uuidText(id(2)), u"click"_s, u"action-"_s + uuidText(id(4))));
    EXPECT_EQ(contract.semanticActions[1], (BundleSemanticAction{.id = u"click"_s,
                                                                 .kind = u"activate"_s,
                                                                 .occurredAtMs = 3000,
                                                                 .sourceEventID = id(3),
                                                                 .contextRef = u"context-001"_s,
                                                                 .targetLocatorRefs = {u"target-file"_s},
                                                                 .evidenceAssetRefs = {u"screen-1"_s},
                                                                 .attributes = fromJson<JSONValue::Object>(
                                                                     R"({"trigger": "pointer-click", "point": {"x": 1},
            "inputEventRef": "00000002-0000-0000-0000-000000000000"})"_ba)}));
    EXPECT_EQ(contract.semanticActions[2].kind, u"clipboard.changed"_s);
    EXPECT_THAT(contract.semanticActions[2].evidenceAssetRefs, ElementsAre(u"copy-1"_s));
}

TEST(BundleContextContract, OfPlacesWithOneIdTheFirstContextOrTheLastEventCounts) {
    const TargetLocator page{.id = u"page"_s, .kind = u"url"_s, .value = u"https://example.org/"_s};
    const QByteArray samePage = R"({"targetLocator": {"id": "page", "kind": "url", "value": "https://example.org/"}})";
    const QByteArray otherPage = R"({"targetLocator": {"id": "page", "kind": "url", "value": "https://example.com/"}})";

    VantleBundleBuildRequest request;
    request.contexts = {context(u"later"_s, 20, {page}), context(u"earlier"_s, 10, {page})};
    request.events = {in(u"earlier"_s, event(1, u"context.snapshot"_s))};
    BundleContextContract contract = extract(request);
    ASSERT_THAT(idsOf(contract.targetLocators), ElementsAre(u"page"_s));
    EXPECT_EQ(contract.targetLocators[0].contextRef, u"earlier"_s);
    EXPECT_EQ(contract.targetLocators[0].sourceEventID, id(1));
    EXPECT_EQ(contract.targetLocators[0].provenance, u"context-snapshot"_s);
    EXPECT_THAT(contract.failures, IsEmpty());

    request.events = {event(2, u"page.opened"_s, samePage), event(3, u"page.opened"_s, samePage),
                      event(4, u"page.opened"_s, otherPage)};
    contract = extract(request);
    ASSERT_THAT(idsOf(contract.targetLocators), ElementsAre(u"page"_s));
    EXPECT_EQ(contract.targetLocators[0].sourceEventID, id(3));
    EXPECT_EQ(contract.targetLocators[0].value, page.value);
    EXPECT_THAT(contract.failures, ElementsAre(u"Conflicting target locator id: page"_s));

    request.contexts = {context(u"c"_s, 0, {page, page})};
    EXPECT_THAT(extract(request).failures, ElementsAre(u"Duplicate target locator id in context c: page"_s,
                                                       u"Conflicting target locator id: page"_s));
}

TEST(BundleContextContract, LeavesOutThisApplication) {
    VantleBundleBuildRequest request;
    request.contexts = {context(u"own"_s, 0, {{.id = u"own-title"_s, .kind = u"window-title"_s, .value = u"Tasks"_s}})};
    request.contexts[0].bundleIdentifier = u"app.brivanta.mac"_s;
    request.events = {in(u"own"_s, event(1, u"input.click"_s, R"({"url": "https://example.org/"})"))};
    const BundleContextContract contract = extract(request);
    EXPECT_THAT(contract.targetLocators, IsEmpty());
    EXPECT_THAT(contract.semanticActions, IsEmpty());
}

TEST(BundleContextContract, SortsByTimeAndThenById) {
    VantleBundleBuildRequest request;
    request.events = {event(1, u"semantic.action"_s, R"({"id": "c", "url": "https://example.org/"})"),
                      event(2, u"semantic.action"_s, R"({"id": "b"})"),
                      event(3, u"semantic.action"_s, R"({"id": "a"})")};
    request.events[2].offsetMs = 2000;
    EXPECT_THAT(idsOf(extract(request).semanticActions), ElementsAre(u"c"_s, u"a"_s, u"b"_s));

    request.events.push_back(event(4, u"semantic.action"_s, R"({"id": "c"})"));
    const BundleContextContract contract = extract(request);
    EXPECT_EQ(contract.semanticActions[0].sourceEventID, id(1));
    EXPECT_THAT(contract.failures, ElementsAre(u"Conflicting semantic action id: c"_s));
}
