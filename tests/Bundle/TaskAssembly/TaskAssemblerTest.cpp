#include "Bundle/TaskAssembly/TaskAssembler.h"
#include "Core/Models/Session/KnownGaps.h"
#include "Core/Models/Session/LeftWindow.h"
#include "Core/Models/Session/SemanticAction.h"
#include "Core/Models/Transcription/TranscriptionFailures.h"
#include "Core/Uuid.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

BundleTaskDocument assemble(const VantleBundleBuildRequest& request, const BundleContextContract& contract,
                            const BundleCaptureCompleteness& completeness = {}) {
    const BundledRecording recording(request);
    return TaskAssembler::assemble(QUuid(), recording, contract, TaskAssembler::workflowOf(recording, contract),
                                   completeness);
}

std::vector<QString> blockingUnknowns(const BundleTaskDocument& task) {
    std::vector<QString> ids;
    for (const auto& unknown : task.knownUnknowns) {
        if (unknown.blocking) ids.push_back(unknown.id);
    }
    return ids;
}

template <class Record>
std::vector<QString> idsOf(const std::vector<Record>& records) {
    std::vector<QString> ids;
    std::ranges::transform(records, std::back_inserter(ids), &Record::id);
    return ids;
}

std::vector<QString> unknowns(const BundleTaskDocument& task) { return idsOf(task.knownUnknowns); }

BundleTargetLocator locator(const QString& kind, const JSONValue::Object& attributes = {}) {
    return {.id = kind, .kind = kind, .attributes = attributes};
}

}  // namespace

TEST(TaskAssembler, TellsWhatTheRecordingLacks) {
    const auto said = [](const QString& text, bool isFinal = true) {
        return VantleBundleBuildRequest{.transcript = {{.text = text, .isFinal = isFinal}}};
    };
    const BundleContextContract work{.targetLocators = {locator(u"url"_s)}, .semanticActions = {{.id = u"a"_s}}};

    for (const QString& task : {u"请更新报价单"_s, u"I type the total into the sheet."_s}) {
        const BundleTaskDocument ready = assemble(said(task), work);
        EXPECT_EQ(ready.readiness.status, u"ready-to-attempt-task"_s);
        EXPECT_THAT(ready.readiness.reasonCodes, IsEmpty());
        EXPECT_THAT(unknowns(ready), ElementsAre(u"task-scope-requires-runtime-check"_s));
    }

    const BundleTaskDocument chatter = assemble(said(u"今天很慢"_s), work);
    EXPECT_EQ(chatter.readiness.status, u"evidence-limited"_s);
    EXPECT_THAT(chatter.readiness.reasonCodes, ElementsAre(u"NO_DETERMINISTIC_INTENT_EXCERPT"_s));
    EXPECT_THAT(unknowns(chatter), ElementsAre(u"no-high-intent-narration"_s, u"task-scope-requires-runtime-check"_s));
    EXPECT_THAT(blockingUnknowns(chatter), IsEmpty());
    EXPECT_EQ(chatter.intentEvidence.size(), 1);

    for (const auto& silence : {said(u"\n \u3000"_s), said(u"请更新报价单"_s, false)}) {
        const BundleTaskDocument nothing = assemble(silence, {});
        EXPECT_THAT(
            nothing.readiness.reasonCodes,
            ElementsAre(u"NO_FINAL_NARRATION"_s, u"NO_DETERMINISTIC_INTENT_EXCERPT"_s, u"NO_OBSERVED_WORKFLOW"_s));
        EXPECT_THAT(unknowns(nothing),
                    ElementsAre(u"no-final-narration"_s, u"exact-next-target-not-observed"_s,
                                u"no-observed-workflow-actions"_s, u"task-scope-requires-runtime-check"_s));
        EXPECT_THAT(blockingUnknowns(nothing), ElementsAre(u"no-final-narration"_s, u"no-observed-workflow-actions"_s));
    }
}

TEST(TaskAssembler, TellsWhatIsWrongWithTheTranscript) {
    using TranscriptionFailures::reason;
    const QString misheard = reason(TranscriptionFailures::uncertainTranscript());
    const BundleContextContract work{.targetLocators = {locator(u"url"_s)}, .semanticActions = {{.id = u"a"_s}}};
    VantleBundleBuildRequest request{.transcript = {{.text = u"请更新报价单"_s, .isFinal = true}},
                                     .failureReasons = {u"other"_s, misheard}};
    EXPECT_THAT(unknowns(assemble(request, work)),
                ElementsAre(u"narration-may-be-misheard"_s, u"task-scope-requires-runtime-check"_s));
    request.failureReasons.push_back(reason(u"0-30000: lost"_s));
    EXPECT_THAT(unknowns(assemble(request, work)),
                ElementsAre(u"narration-may-be-misheard"_s, u"narration-not-transcribed-in-full"_s,
                            u"task-scope-requires-runtime-check"_s));
    EXPECT_THAT(blockingUnknowns(assemble(request, work)), IsEmpty());

    request.failureReasons.clear();
    EXPECT_THAT(unknowns(assemble(request, work)), ElementsAre(u"task-scope-requires-runtime-check"_s));
    request.transcript.push_back({.text = u"under any name"_s, .isFinal = true, .confidence = 0.5});
    EXPECT_THAT(unknowns(assemble(request, work)),
                ElementsAre(u"narration-may-be-misheard"_s, u"task-scope-requires-runtime-check"_s));
    request.transcript.pop_back();

    const QString lost = reason(TranscriptionFailures::lostNarration());
    request.failureReasons = {lost};
    EXPECT_THAT(unknowns(assemble(request, work)),
                ElementsAre(u"narration-lost-in-part"_s, u"task-scope-requires-runtime-check"_s));

    request.transcript.clear();
    EXPECT_TRUE(assemble(request, work).knownUnknowns[0].detail.contains(u"missing or damaged"_s));
    request.failureReasons = {reason(u"The user went on."_s)};
    const BundleTaskDocument task = assemble(request, work);
    EXPECT_THAT(blockingUnknowns(task), ElementsAre(u"no-final-narration"_s));
    EXPECT_EQ(task.knownUnknowns[0].detail,
              u"The user's narration was recorded, but not transcribed: The user went on.");
}

TEST(TaskAssembler, AsksWhoSpokeWhenItMayAllHaveComeFromTheLoudspeakers) {
    VantleBundleBuildRequest request{
        .transcript = {{.text = u"请更新报价单"_s, .isFinal = true, .mayBeFromLoudspeakers = true}}};
    const BundleTaskDocument task = assemble(request, {});
    EXPECT_THAT(task.readiness.reasonCodes, testing::Contains(u"NO_FINAL_NARRATION"_s));
    EXPECT_TRUE(task.knownUnknowns[0].blocking);
    EXPECT_TRUE(task.knownUnknowns[0].handling.startsWith(u"Ask the user which of the words are theirs"));
    EXPECT_EQ(task.intentEvidence.size(), 1);
}

TEST(TaskAssembler, NamesTheLastPicturesOfAWindowInItsStep) {
    const auto action = [](const QString& id, qint64 occurredAtMs, const QString& contextRef) {
        return BundleSemanticAction{
            .id = id, .kind = u"navigation"_s, .occurredAtMs = occurredAtMs, .contextRef = contextRef};
    };
    const auto left = [](qint64 offsetMs, const QString& contextRef, const QString& picture,
                         const JSONValue::Array& contextRefs = {}) {
        return SessionEvent{.type = u"window.left"_s,
                            .offsetMs = offsetMs,
                            .contextRef = contextRef,
                            .assetRefs = {picture},
                            .payload = {{u"contextRefs"_s, contextRefs}}};
    };
    const auto come = [](qint64 offsetMs, const QString& contextRef) {
        return SessionEvent{
            .type = u"context.snapshot"_s, .offsetMs = offsetMs, .contextRef = contextRef, .assetRefs = {u"seen"_s}};
    };
    const BundleTaskDocument task =
        assemble({.events = {come(0, u"first"_s), left(500, u"first"_s, u"typed first"_s),
                             left(2000, u"dialog"_s, u"filled in"_s),
                             left(4000, u"*letter"_s, u"written"_s, {u"letter"_s, u"*letter"_s}), come(4100, u"read"_s),
                             left(5000, u"read"_s, u"seen"_s), come(5100, u"notes"_s),
                             left(7100, u"notes"_s, u"typed"_s), left(8000, u"dialog"_s, u"changed"_s)}},
                 {.semanticActions = {action(u"a"_s, 1000, u"dialog"_s), action(u"b"_s, 3000, u"letter"_s),
                                      action(u"c"_s, 7000, u"dialog"_s)}});
    std::vector<std::vector<QString>> pictures;
    for (const auto& step : task.workflow) pictures.push_back(step.evidenceAssetRefs);
    EXPECT_THAT(pictures, ElementsAre(ElementsAre(u"typed first"_s, u"filled in"_s),
                                      ElementsAre(u"written"_s, u"typed"_s), ElementsAre(u"changed"_s)))
        << "where something was only typed there is no step";
}

TEST(TaskAssembler, NamesThePictureOfWhatWasReadAndOfWhereSomethingWasPasted) {
    const auto action = [](const QString& kind, const QString& contextRef, JSONValue::Object attributes = {}) {
        return BundleSemanticAction{
            .id = kind + contextRef, .kind = kind, .contextRef = contextRef, .attributes = std::move(attributes)};
    };
    const auto click = [&](const QString& contextRef, JSONValue::Object attributes) {
        attributes[u"inputEventRef"_s] = u"click"_s;
        return action(u"activate"_s, contextRef, std::move(attributes));
    };
    VantleBundleBuildRequest recording;
    for (const QString& context : {u"scan"_s, u"cell"_s, u"letter"_s, u"files"_s}) {
        recording.events.push_back(
            {.type = u"window.left"_s, .offsetMs = 1, .contextRef = context, .assetRefs = {context + u" picture"_s}});
    }
    recording.contexts = {{.id = u"first scan"_s, .documentPath = u"/1.jpg"_s},
                          {.id = u"second scan"_s, .documentPath = u"/2.jpg"_s}};
    recording.events.push_back({.type = u"window.left"_s,
                                .offsetMs = 2,
                                .contextRef = u"second scan"_s,
                                .assetRefs = {u"second scan picture"_s},
                                .payload = {{u"contextRefs"_s, JSONValue::Array{u"first scan"_s, u"second scan"_s}}}});
    BundleSemanticAction first = action(u"opened"_s, u"first scan"_s);
    first.evidenceAssetRefs = {u"first scan picture"_s};
    const BundleTaskDocument task =
        assemble(recording, {.semanticActions = {
                                 first,
                                 action(u"opened"_s, u"scan"_s, {{u"elementName"_s, u"Scan.jpg"_s}}),
                                 click(u"cell"_s, {{u"elementRole"_s, u"table cell"_s}, {u"elementName"_s, u"B4"_s}}),
                                 action(u"paste"_s, u"cell"_s),
                                 click(u"letter"_s, {{u"elementRole"_s, u"paragraph"_s}}),
                                 action(u"paste-as-text"_s, u"letter"_s),
                                 action(u"copy"_s, u"files"_s),
                             }});
    std::vector<std::vector<QString>> pictures;
    for (const auto& step : task.workflow) pictures.push_back(step.tellingPictureRefs.value());
    EXPECT_THAT(pictures, ElementsAre(ElementsAre(u"first scan picture"_s), ElementsAre(u"scan picture"_s), IsEmpty(),
                                      ElementsAre(u"letter picture"_s), IsEmpty()));
}

TEST(TaskAssembler, NamesNoPictureOfAnotherDocumentThatTheWindowShowedWhenItWasLeft) {
    struct Case {
        QString titleAtPaste, titleInTheEnd, picture;
    };
    const QString pasted = u"pasted"_s, lastLook = u"last look"_s;
    for (const auto& [titleAtPaste, titleInTheEnd, picture] : std::vector<Case>{
             {u"Minutes.txt  \u2014 Editor"_s, u"Tasks.txt * \u2014 Editor"_s, pasted},
             {u"Untitled * \u2014 Editor"_s, u"Untitled (2) * \u2014 Editor"_s, pasted},
             {u"Minutes.txt  \u2014 Editor"_s, u"Minutes.txt * \u2014 Editor"_s, lastLook},
             {u"minutes.md - Editor"_s, u"\u25CF minutes.md - Editor"_s, lastLook},
             {u"(9) Chat with Ann"_s, u"(10) Chat with Ann"_s, lastLook},
             {u"Chat with Ann"_s, u"(1) Chat with Ann"_s, lastLook},
         }) {
        VantleBundleBuildRequest recording;
        recording.contexts = {{.id = u"paste"_s, .windowTitle = titleAtPaste},
                              {.id = u"end"_s, .windowTitle = titleInTheEnd}};
        recording.events = {{.type = LeftWindow::eventType,
                             .offsetMs = 2000,
                             .contextRef = u"end"_s,
                             .assetRefs = {lastLook},
                             .payload = LeftWindow{{u"paste"_s, u"end"_s}}.payload()}};
        const BundleSemanticAction paste{.id = u"a"_s,
                                         .kind = u"paste"_s,
                                         .occurredAtMs = 1000,
                                         .contextRef = u"paste"_s,
                                         .evidenceAssetRefs = {pasted}};
        EXPECT_THAT(assemble(recording, {.semanticActions = {paste}}).workflow.at(0).tellingPictureRefs.value(),
                    ElementsAre(picture))
            << titleAtPaste.toStdString() << " -> " << titleInTheEnd.toStdString();
    }
}

TEST(TaskAssembler, NamesWhatWasOpenedAndNotOnlyWhatCameOfIt) {
    const auto picturesAfter = [](const QString& kind) {
        const auto action = [](const QString& name, qint64 occurredAtMs) {
            return BundleSemanticAction{.id = name, .kind = name, .occurredAtMs = occurredAtMs, .contextRef = u"x"_s};
        };
        BundleSemanticAction opened = action(SemanticAction::opened, 1000);
        opened.evidenceAssetRefs = {u"whole photo"_s};
        const SessionEvent left{
            .type = LeftWindow::eventType, .offsetMs = 3000, .contextRef = u"x"_s, .assetRefs = {u"last look"_s}};
        return assemble({.events = {left}}, {.semanticActions = {opened, action(kind, 2000)}})
            .workflow.at(0)
            .tellingPictureRefs.value();
    };
    EXPECT_THAT(picturesAfter(SemanticAction::pressShortcut), ElementsAre(u"whole photo"_s, u"last look"_s));
    EXPECT_THAT(picturesAfter(SemanticAction::navigation), ElementsAre(u"last look"_s)) << "it was only read";
}

TEST(TaskAssembler, NamesPicturesInTheOrderOfTime) {
    VantleBundleBuildRequest recording;
    recording.assets = {{.id = u"after Return"_s, .capturedAtMs = 2000}, {.id = u"before it"_s, .capturedAtMs = 1500}};
    const BundleSemanticAction typing{.id = u"a"_s,
                                      .kind = u"keyboard-input"_s,
                                      .contextRef = u"x"_s,
                                      .evidenceAssetRefs = {u"after Return"_s, u"before it"_s}};
    EXPECT_THAT(assemble(recording, {.semanticActions = {typing}}).workflow.at(0).tellingPictureRefs.value(),
                ElementsAre(u"before it"_s, u"after Return"_s));
}

TEST(TaskAssembler, LeavesOutPicturesThatALaterOneOfTheStepContains) {
    const auto contained = [](const QString& earlier, const QString& later) {
        return SessionEvent{.type = u"screen.contained-picture"_s,
                            .payload = {{u"assetRef"_s, earlier}, {u"containedIn"_s, later}}};
    };
    std::vector<BundleTaskDocument::WorkflowStep> steps{
        {.evidenceAssetRefs = {u"greeting"_s, u"first line"_s, u"filled in"_s, u"empty"_s, u"letter"_s}},
        {.evidenceAssetRefs = {u"table"_s}},
        {.evidenceAssetRefs = {u"sum"_s, u"omitted"_s}}};
    const std::vector<SessionEvent> events{
        contained(u"greeting"_s, u"first line"_s), contained(u"first line"_s, u"letter"_s),
        contained(u"letter"_s, u"first line"_s),   contained(u"empty"_s, u"letter"_s),
        contained(u"table"_s, u"letter"_s),        contained(u"sum"_s, u"omitted"_s)};
    std::vector<AssetRecord> assets{{.id = u"first line"_s}, {.id = u"letter"_s}, {.id = u"omitted"_s}};
    assets.back().status = AssetRecord::Status::representedByAlias;
    TaskAssembler::leaveOutContainedPictures(steps, events, assets);
    EXPECT_THAT(steps[0].evidenceAssetRefs, ElementsAre(u"filled in"_s, u"letter"_s));
    EXPECT_THAT(steps[1].evidenceAssetRefs, ElementsAre(u"table"_s)) << "the letter belongs to another step";
    EXPECT_THAT(steps[2].evidenceAssetRefs, ElementsAre(u"sum"_s, u"omitted"_s)) << "the bundle lacks the later one";
}

TEST(TaskAssembler, PointsToTheGapsInTheEvidence) {
    const QString notHeard = TranscriptionFailures::reason(u"told with the narration"_s);
    const BundleTaskDocument task =
        assemble({}, {},
                 {SessionCompleteness::invalid,
                  {{.id = u"event-2"_s},
                   {.id = u"event-1"_s},
                   {.id = u"event-3"_s, .reason = KnownGaps::moreFilesCopied, .detail = u"There were 12."_s},
                   {.id = u"event-4"_s, .reason = KnownGaps::sessionLocked, .detail = u"From 0:10 to 0:20."_s},
                   {.id = u"event-5"_s, .reason = KnownGaps::sessionLocked, .detail = u"From 0:40 to 0:50."_s},
                   {.id = u"bundle-failure-001"_s, .reason = notHeard}}});
    using Unknown = BundleTaskDocument::KnownUnknown;
    const auto files = std::ranges::find(task.knownUnknowns, u"copied-files-left-out"_s, &Unknown::id);
    ASSERT_NE(files, task.knownUnknowns.end()) << "an agent that looks no further would leave them out as well";
    EXPECT_EQ(files->detail, u"There were 12."_s);
    const auto locked = std::ranges::find(task.knownUnknowns, u"screen-was-locked"_s, &Unknown::id);
    ASSERT_NE(locked, task.knownUnknowns.end());
    EXPECT_EQ(locked->detail, u"From 0:10 to 0:20. From 0:40 to 0:50."_s);
    const auto gaps = std::ranges::find(task.knownUnknowns, u"capture-evidence-gaps"_s, &Unknown::id);
    ASSERT_NE(gaps, task.knownUnknowns.end());
    EXPECT_EQ(gaps->detail, u"The recording contains 6 explicit evidence gap(s)."_s) << "as START_HERE.md says";
    EXPECT_EQ(gaps->evidenceRefs.size(), 6);
    EXPECT_EQ(gaps->evidenceRefs.front(), u"context.json#evidence-gap:event-2"_s);

    const BundleTaskDocument explained = assemble({}, {},
                                                  {SessionCompleteness::partial,
                                                   {{.id = u"event-4"_s, .reason = KnownGaps::sessionLocked},
                                                    {.id = u"event-5"_s, .reason = KnownGaps::silentBrowser}}});
    EXPECT_THAT(unknowns(explained), testing::Not(testing::Contains(u"capture-evidence-gaps"_s)));
    EXPECT_THAT(unknowns(explained), testing::Contains(u"clicks-without-names"_s));
    EXPECT_EQ(task.completedExamples.at(0).evidenceStatus, u"partially-captured; outcome-not-independently-verified"_s);
}

TEST(TaskAssembler, TellsStrongLocatorsFromHints) {
    const auto strength = [](const JSONValue& value) { return JSONValue::Object{{u"strength"_s, value}}; };
    const auto scope =
        assemble({}, {.targetLocators = {locator(u"url"_s), locator(u"file.path"_s, strength(0)),
                                         locator(u"selector"_s, strength(u"strong"_s)), locator(u"window-title"_s),
                                         locator(u"file-path"_s, strength(u"weak"_s)), locator(u"URL"_s)}})
            .runtimeScope;
    EXPECT_THAT(idsOf(scope.strongTargetLocators), ElementsAre(u"url"_s, u"file.path"_s, u"selector"_s));
    EXPECT_THAT(idsOf(scope.observedCandidates), ElementsAre(u"window-title"_s, u"file-path"_s, u"URL"_s));
}

TEST(TaskAssembler, ListsEachApplicationOnce) {
    const auto scope = assemble({.contexts = {{.id = u"c3"_s, .offsetMs = 9, .applicationName = u"Mail"_s},
                                              {.id = u"c2"_s, .offsetMs = 5, .windowTitle = u"b"_s},
                                              {.id = u"c1"_s, .offsetMs = 5, .windowTitle = u"a"_s},
                                              {.id = u"c0"_s,
                                               .offsetMs = 0,
                                               .applicationName = u"Mail"_s,
                                               .bundleIdentifier = u"org.example.mail"_s}}},
                                {})
                           .runtimeScope;
    EXPECT_THAT(scope.sourceContextRefs, ElementsAre(u"c0"_s, u"c1"_s, u"c2"_s, u"c3"_s));
    using Application = BundleTaskDocument::RuntimeApplication;
    EXPECT_THAT(scope.applications,
                ElementsAre(Application{u"org.example.mail"_s, u"Mail"_s, {u"c0"_s}},
                            Application{{}, {}, {u"c1"_s, u"c2"_s}}, Application{{}, u"Mail"_s, {u"c3"_s}}));
}

TEST(TaskAssembler, ListsNoPanelThatOnlyBroughtUpAWindow) {
    const QString press = u"0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"_s;
    const BundleContextContract contract{
        .semanticActions = {
            {.id = u"press"_s, .kind = u"input.click"_s, .sourceEventID = *uuidFromText(press), .contextRef = u"c1"_s},
            {.id = u"click"_s,
             .kind = u"activate"_s,
             .contextRef = u"c1"_s,
             .attributes = {{u"inputEventRef"_s, press}, {u"elementName"_s, u"Letter"_s}}},
            {.id = u"copy"_s, .kind = u"copy"_s, .occurredAtMs = 1, .contextRef = u"c2"_s}}};
    const auto scope =
        assemble({.contexts = {{.id = u"c1"_s, .applicationName = u"Panel"_s},
                               {.id = u"c2"_s, .applicationName = u"Writer"_s, .windowTitle = u"Letter"_s},
                               {.id = u"c3"_s, .applicationName = u"Viewer"_s}}},
                 contract)
            .runtimeScope;
    using Application = BundleTaskDocument::RuntimeApplication;
    EXPECT_THAT(scope.applications,
                ElementsAre(Application{{}, u"Writer"_s, {u"c2"_s}}, Application{{}, u"Viewer"_s, {u"c3"_s}}));
}

TEST(TaskAssembler, WhatWasDoneInTheRecordingIsNotToBeRepeated) {
    const BundleContextContract contract{
        .semanticActions = {{.id = u"a"_s, .kind = u"focus.point"_s, .occurredAtMs = 1200},
                            {.id = u"b"_s, .kind = u"Submit-or-SEND"_s, .occurredAtMs = 1300},
                            {.id = u"c"_s, .kind = u"autosaved"_s, .occurredAtMs = 5400}}};
    VantleBundleBuildRequest request{.session = {.id = *uuidFromText(u"0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"_s)}};
    const auto example = [&] { return assemble(request, contract).completedExamples.at(0); };

    EXPECT_EQ(example().id, u"recorded-demonstration-0B1C5B39-0A5F-4C5B-8E0F-0123456789AB"_s);
    EXPECT_THAT(example().sourceActionRefs, ElementsAre(u"a"_s, u"b"_s, u"c"_s));
    EXPECT_THAT(example().possibleSideEffectActionRefs, ElementsAre(u"b"_s, u"c"_s));
    EXPECT_THAT(assemble(request, contract).nextAction.completedExampleRefsToExclude, ElementsAre(example().id));
    EXPECT_EQ(example().endMs, 5400);
    request.session.endedAt = request.session.startedAt + std::chrono::microseconds(12'345'600);
    EXPECT_EQ(example().endMs, 12'345);
    EXPECT_EQ(assemble({}, {}).completedExamples.at(0).endMs, 0);
}

TEST(TaskAssembler, TellsHowTheWorkStoodAtTheEnd) {
    const SessionEvent end{.type = u"session.stopped"_s, .offsetMs = 97000, .assetRefs = {u"last"_s, u"removed"_s}};
    const auto saved = [](const QString& name) {
        return BundleSemanticAction{.kind = u"saved-as"_s, .attributes = {{u"elementName"_s, name}}};
    };
    const auto outcome = [&](const std::vector<SessionEvent>& events, const BundleContextContract& work) {
        return assemble({.events = events,
                         .assets = {{.id = u"first"_s, .relativePath = u"assets/1.png"_s},
                                    {.id = u"last"_s, .relativePath = u"assets/2.png"_s}}},
                        work)
            .outcome;
    };
    EXPECT_EQ(outcome({end}, {.semanticActions = {saved(u"a.ods"_s), saved(u"b.ods"_s), saved(u"a.ods"_s)}}),
              (RecordedOutcome{97000, {u"assets/2.png"_s}, {u"b.ods"_s, u"a.ods"_s}, {}}));
    EXPECT_EQ(outcome({}, {}), std::nullopt);
    EXPECT_EQ(outcome({{.type = u"session.stopped"_s}}, {}), std::nullopt);
    SessionEvent endWithOldPictures = end;
    endWithOldPictures.payload = {{u"finalScreenFreshness"_s, u"stale-fallback"_s}};
    EXPECT_EQ(outcome({endWithOldPictures}, {}), std::nullopt);

    SessionEvent endByUser = end, endByItself = end;
    endByUser.payload = {{u"reason"_s, u"user"_s}};
    endByItself.payload = {{u"reason"_s, u"coreCollectorFailure"_s}};
    EXPECT_EQ(outcome({endByUser}, {}), (RecordedOutcome{97000, {u"assets/2.png"_s}, {}, {}}));
    EXPECT_EQ(outcome({endByItself}, {}), (RecordedOutcome{97000, {u"assets/2.png"_s}, {}, /*isCutOff*/ true}));
    EXPECT_EQ(assemble({.failureReasons = {KnownGaps::applicationEnded}}, {}).outcome,
              (RecordedOutcome{.isCutOff = true}));
}
