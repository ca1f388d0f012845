#include "Bundle/TaskAssembly/Compiler/RecordingEvidence.h"
#include "Core/Uuid.h"
#include "Support/Evidence.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

BundleSemanticAction action(int number, const QString& kind, const QString& context, JSONValue::Object attributes) {
    return {.id = u"a%1"_s.arg(number),
            .kind = kind,
            .occurredAtMs = number * 1000,
            .sourceEventID = id(number),
            .contextRef = context,
            .attributes = std::move(attributes)};
}

std::vector<QString> told(const BundleContextDocument& recording, const RecordingEvidence::CopiedTexts& texts = {}) {
    std::vector<QString> lines;
    for (const auto& [ref, kind, content] : RecordingEvidence::of(recording, texts)) {
        lines.push_back(ref.section(u'#', 1) + u' ' + kind.section(u'-', 1) + u' ' + content);
    }
    return lines;
}

const JSONValue::Object attempted{{u"status"_s, u"attempted"_s}};

}  // namespace

TEST(RecordingEvidence, TellsEachPlaceOnce) {
    const ContextSnapshot list{.id = u"list-1"_s,
                               .offsetMs = 10,
                               .applicationName = u"Firefox"_s,
                               .bundleIdentifier = u"firefox-esr"_s,
                               .windowTitle = u"Flights"_s,
                               .url = u"https://example.org/a"_s};
    ContextSnapshot listAgain = list;
    listAgain.id = u"list-2"_s;
    listAgain.offsetMs = 3000;
    const ContextSnapshot report{.id = u"report"_s, .offsetMs = 2000, .documentPath = u"/home/me/report.ods"_s};
    EXPECT_THAT(
        told({.targetLocators = {{.id = u"t1"_s, .kind = u"url"_s, .value = u"https://example.org/a"_s},
                                 {.id = u"t2"_s, .kind = u"app-bundle"_s, .value = u"firefox-esr"_s},
                                 {.id = u"t3"_s, .kind = u"conversation.id"_s, .value = u"42"_s}},
              .semanticActions = {action(4, u"paste"_s, u"list-2"_s, attempted)},
              .observedContexts = {list, report, listAgain}}),
        ElementsAre(uR"(context:list-1 context {"application":"Firefox","id":"list-1","timesMs":[10,3000],)"
                    uR"("url":"https://example.org/a","window":"Flights"})"_s,
                    uR"(context:report context {"document":"/home/me/report.ods","id":"report","timesMs":[2000]})"_s,
                    uR"(target:t3 context {"kind":"conversation.id","value":"42"})"_s,
                    uR"(action:a4 action {"contextRef":"list-1","kind":"paste","timeMs":4000})"_s));
}

TEST(RecordingEvidence, AWindowWhoseTitleCountsIsOnePlace) {
    const auto placesOf = [](int titles) {
        BundleContextDocument recording;
        for (int second = 0; second < titles; ++second) {
            recording.observedContexts.push_back({.id = u"c%1"_s.arg(second),
                                                  .offsetMs = second * 1000,
                                                  .applicationName = u"Player"_s,
                                                  .windowTitle = u"Song %1:%2"_s.arg(second / 60).arg(second % 60)});
        }
        recording.observedContexts.push_back({.id = u"list"_s, .offsetMs = 5'000'000, .windowTitle = u"List"_s});
        recording.observedContexts.push_back(recording.observedContexts[1]);
        recording.observedContexts.back().offsetMs = 6'000'000;
        recording.semanticActions = {action(9, u"paste"_s, u"c9"_s, attempted)};
        return told(recording);
    };
    EXPECT_THAT(
        placesOf(1800),
        ElementsAre(
            uR"(context:c0 context {"application":"Player","id":"c0","timesMs":[0,6000000],"window":"Song 0:0"})"_s,
            uR"(context:list context {"id":"list","timesMs":[5000000],"window":"List"})"_s,
            uR"(action:a9 action {"contextRef":"c0","kind":"paste","timeMs":9000})"_s));
    EXPECT_EQ(placesOf(20).size(), 22) << "a few may be invoices";
}

TEST(RecordingEvidence, TellsEachActionOnceWithWhatItWasAbout) {
    const auto refersTo = [](const QString& key, int event) {
        return JSONValue::Object{{key, uuidText(id(event))}, {u"status"_s, u"attempted"_s}};
    };
    BundleSemanticAction copied = action(
        7, u"copy"_s, u"next"_s,
        {{u"status"_s, u"observed"_s}, {u"contentKind"_s, u"text"_s}, {u"clipboardEventRef"_s, uuidText(id(6))}});
    copied.outputAssetRefs = {u"clipboard-1"_s};
    BundleSemanticAction keptBack = copied;
    keptBack.id = u"a8"_s;
    keptBack.sourceEventID = id(8);
    keptBack.occurredAtMs = 8000;
    keptBack.outputAssetRefs = {u"clipboard-2"_s};
    const JSONValue::Object marker{{u"markerNumber"_s, 1},
                                   {u"elementName"_s, u"C4"_s},
                                   {u"elementRole"_s, u"table cell"_s},
                                   {u"cropImage"_s, u"assets/a.png"_s}};
    const BundleContextDocument recording{
        .semanticActions = {
            action(1, u"input.click"_s, u"c"_s, {{u"button"_s, 0}}),
            action(2, u"activate"_s, u"c"_s, refersTo(u"inputEventRef"_s, 1)),
            action(3, u"input.click"_s, u"c"_s, {{u"button"_s, 0}}),
            action(4, u"activate"_s, u"c"_s, refersTo(u"inputEventRef"_s, 3)), action(5, u"copy"_s, u"c"_s, attempted),
            action(6, u"clipboard.changed"_s, u"c"_s, {}), copied, keptBack,
            action(9, u"focus.point"_s, u"c"_s, marker), action(10, u"copy"_s, u"c"_s, attempted),
            action(11, u"focus.point"_s, u"c"_s,
                   {{u"markerNumber"_s, 2}, {u"accessibilityError"_s, u"focus-owner-changed"_s}}),
            action(12, u"focus.point"_s, u"c"_s, {{u"markerNumber"_s, 3}, {u"elementWindow"_s, u"Prices"_s}})}};
    EXPECT_THAT(
        told(recording, {{u"clipboard-1"_s, u"1250"_s}}),
        ElementsAre(
            uR"(action:a2 action {"contextRef":"c","kind":"activate","timeMs":2000,"times":2,"untilMs":4000})"_s,
            uR"(action:a5 action {"contentKind":"text","contextRef":"c","copiedText":"1250","kind":"copy","timeMs":5000})"_s,
            uR"(action:a8 action {"contentKind":"text","contextRef":"next","kind":"copy","timeMs":8000})"_s,
            uR"(action:a9 action {"contextRef":"c","elementName":"C4","elementRole":"table cell","kind":"focus.point",)"
            uR"("markerNumber":1,"timeMs":9000})"_s,
            uR"(action:a10 action {"contextRef":"c","kind":"copy","timeMs":10000})"_s,
            uR"(action:a11 action {"kind":"focus.point","markerNumber":2,"timeMs":11000})"_s,
            uR"(action:a12 action {"elementWindow":"Prices","kind":"focus.point","markerNumber":3,"timeMs":12000})"_s));
}

TEST(RecordingEvidence, TellsOnlyWhatDidSomething) {
    const auto pressed = [](int press, JSONValue::Object attributes) {
        attributes[u"inputEventRef"_s] = uuidText(id(press));
        return attributes;
    };
    const JSONValue::Object file{{u"elementRole"_s, u"icon"_s}, {u"elementName"_s, u"Scan.pdf"_s}};
    const JSONValue::Object emptyPart{{u"elementRole"_s, u"panel"_s}};
    EXPECT_THAT(
        told({.semanticActions =
                  {action(1, u"input.click"_s, u"c"_s, {}), action(2, u"activate"_s, u"c"_s, pressed(1, file)),
                   action(3, u"drag"_s, u"c"_s, pressed(1, file)), action(4, u"input.click"_s, u"c"_s, {}),
                   action(5, u"activate"_s, u"c"_s, pressed(4, {{u"elementRole"_s, u"push button"_s}})),
                   action(6, u"move-window"_s, u"c"_s, pressed(4, {})), action(7, u"input.click"_s, u"c"_s, {}),
                   action(8, u"activate"_s, u"c"_s, pressed(7, emptyPart)), action(9, u"save"_s, u"c"_s, attempted),
                   action(10, u"input.click"_s, u"c"_s, {}), action(11, u"activate"_s, u"c"_s, pressed(10, emptyPart)),
                   action(12, u"press-delete"_s, u"c"_s, attempted)}}),
        ElementsAre(
            uR"(action:a3 action {"contextRef":"c","elementName":"Scan.pdf","elementRole":"icon","kind":"drag","timeMs":3000})"_s,
            uR"(action:a9 action {"contextRef":"c","kind":"save","timeMs":9000})"_s,
            uR"(action:a11 action {"contextRef":"c","kind":"activate","timeMs":11000})"_s,
            uR"(action:a12 action {"contextRef":"c","kind":"press-delete","timeMs":12000})"_s));
}

TEST(RecordingEvidence, TellsACopyWithTheLastKeysBeforeIt) {
    const auto toldOfCopyAt = [](int second, int changeCount) {
        BundleSemanticAction copied =
            action(second, u"copy"_s, u"next"_s, {{u"clipboardEventRef"_s, uuidText(id(second - 1))}});
        copied.outputAssetRefs = {u"clipboard-1"_s};
        return told(
            {.semanticActions = {action(1, u"copy"_s, u"c"_s, attempted), action(2, u"cut"_s, u"c"_s, attempted),
                                 action(second - 1, u"clipboard.changed"_s, u"c"_s, {{u"changeCount"_s, changeCount}}),
                                 copied}},
            {{u"clipboard-1"_s, u"1250"_s}});
    };
    const QString firstKeys = uR"(action:a1 action {"contextRef":"c","kind":"copy","timeMs":1000})"_s;
    const QString copy = uR"(action:a2 action {"contextRef":"c","copiedText":"1250","kind":"cut","timeMs":2000})"_s;
    EXPECT_THAT(toldOfCopyAt(7, 1), ElementsAre(copy)) << "a slow program; nothing was selected at first";
    EXPECT_THAT(toldOfCopyAt(7, 2), ElementsAre(firstKeys, copy)) << "the first may have been a password";
    EXPECT_THAT(
        toldOfCopyAt(20, 1),
        ElementsAre(uR"(action:a20 action {"contextRef":"next","copiedText":"1250","kind":"copy","timeMs":20000})"_s))
        << "of something else, such as a menu";
}
