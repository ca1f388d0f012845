#include "Bundle/VisualEvidence/AgentVisualEvidencePlanner.h"
#include "Core/Models/Session/ContainedPicture.h"
#include "Support/Printing.h"

#include <gmock/gmock.h>
#include <limits>
#include <random>

using namespace Qt::StringLiterals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using Entry = AgentVisualFrameManifestEntry;
using Reason = AgentVisualEvidenceReason;
using Status = AgentVisualEvidencePlanStatus;

namespace {

QUuid id(std::size_t number) { return {static_cast<uint>(number), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}; }

struct Recording {
    std::vector<SessionEvent> events;
    std::vector<TranscriptSegment> transcript;
    std::vector<AgentVisualEvidenceAsset> assets;
    std::vector<ContextSnapshot> contexts;
    std::set<QString, Text::Less> requiredAssetIDs;
    qint64 budget = 1'000'000;
    std::set<QString, Text::Less> namedAssetIDs;

    AgentVisualEvidencePlan plan(AgentVisualEvidencePlanner::Policy policy = {}) const {
        return AgentVisualEvidencePlanner::plan(
            BundledRecording({.events = events, .transcript = transcript, .contexts = contexts}), assets,
            requiredAssetIDs, budget, policy, namedAssetIDs);
    }
};

AgentVisualEvidenceAsset frame(const QString& assetID, qint64 offsetMs, const QString& contextRef = u"mail"_s,
                               std::optional<quint32> displayID = 1, const std::optional<QString>& visualState = {}) {
    return {.id = assetID,
            .kind = u"screen.canonical-frame"_s,
            .mimeType = u"image/png"_s,
            .byteSize = 1000,
            .capturedAtMs = offsetMs,
            .contextRef = contextRef,
            .displayID = displayID,
            .stableVisualStateID = visualState};
}

SessionEvent event(const QString& type, qint64 offsetMs, const std::vector<QString>& assetRefs = {},
                   const std::optional<QString>& contextRef = {}, const JSONValue::Object& payload = {}) {
    return {.id = id(1),
            .type = type,
            .offsetMs = offsetMs,
            .source = CaptureChannel::interaction,
            .contextRef = contextRef,
            .assetRefs = assetRefs,
            .payload = payload};
}

TranscriptSegment speech(std::size_t number, qint64 endMs, const QString& text = u"like this"_s) {
    return {.id = id(number), .endMs = endMs, .text = text, .isFinal = true};
}

Entry entryOf(const QString& assetID, const AgentVisualEvidencePlan& plan) {
    return *std::ranges::find(plan.frameManifestEntries, assetID, &Entry::assetID);
}

/// The screenshots that are needed for more than the course of time.
std::vector<QString> evidenceIn(const AgentVisualEvidencePlan& plan) {
    std::vector<QString> ids;
    for (const Entry& entry : plan.frameManifestEntries) {
        if (entry.reasons.size() > 1) ids.push_back(entry.assetID);
    }
    return ids;
}

/// Screenshots ten seconds apart, "r1", "a1", "t1", "c1" and so on: one for each size in bytes.
Recording recordingOf(const std::vector<qint64>& required, const std::vector<qint64>& ofActions,
                      const std::vector<qint64>& ofNarration, const std::vector<qint64>& others, qint64 budget) {
    Recording recording{.budget = budget};
    const auto addFrames = [&](QChar kind, const std::vector<qint64>& sizes, const auto& markAsEvidence) {
        for (std::size_t i = 0; i < sizes.size(); ++i) {
            const auto offsetMs = static_cast<qint64>(recording.assets.size()) * 10'000;
            recording.assets.push_back(frame(kind + QString::number(i + 1), offsetMs));
            recording.assets.back().byteSize = sizes[i];
            markAsEvidence(recording.assets.back().id, offsetMs);
        }
    };
    addFrames(u'r', required, [&](const QString& asset, qint64) { recording.requiredAssetIDs.insert(asset); });
    addFrames(u'a', ofActions, [&](const QString& asset, qint64 offsetMs) {
        recording.events.push_back(event(u"input.click"_s, offsetMs, {asset}));
    });
    addFrames(u't', ofNarration, [&](const QString&, qint64 offsetMs) {
        recording.transcript.push_back(speech(recording.transcript.size(), offsetMs));
    });
    addFrames(u'c', others, [](const QString&, qint64) {});
    return recording;
}

}  // namespace

TEST(AgentVisualEvidencePlanner, KeepsWhatWasTypedInEachWindowWhateverItCosts) {
    const auto pressReturn = [](std::size_t number, const QString& asset, const QString& contextRef) {
        SessionEvent pressed = event(u"semantic.action"_s, static_cast<qint64>(number) * 10'000, {asset}, contextRef,
                                     {{u"kind"_s, u"press-return"_s}});
        pressed.id = id(number);
        return pressed;
    };
    const Recording recording{
        .events = {pressReturn(1, u"line"_s, u"letter"_s), pressReturn(2, u"letter"_s, u"letter"_s),
                   pressReturn(3, u"form"_s, u"dialog"_s), event(u"window.left"_s, 40'000, {u"table"_s})},
        .assets = {frame(u"line"_s, 9900, u"letter"_s), frame(u"letter"_s, 19'900, u"letter"_s),
                   frame(u"form"_s, 29'900, u"dialog"_s), frame(u"table"_s, 39'900, u"table"_s)},
        .budget = 0};
    EXPECT_THAT(recording.plan().retainedAssetIDs, ElementsAre(u"letter"_s, u"form"_s, u"table"_s));
    EXPECT_EQ(recording.plan({.maximumBytes = 2500}).retainedAssetIDs.size(), 2u) << "more would not fit in";
}

TEST(AgentVisualEvidencePlanner, FindsThePictureOfEachMoment) {
    const JSONValue::Object onDisplay2{{u"point"_s, JSONValue::Object{{u"displayID"_s, 2}}}};
    const JSONValue::Object appeared{{u"eventClass"_s, u"RESULT_APPEARED"_s}};
    SessionEvent save = event(u"user.saved"_s, 10'000, {u"early"_s}, u"mail"_s);
    SessionEvent typing = event(u"form.text-input"_s, 9500, {}, u"mail"_s);
    save.durationMs = typing.durationMs = 200;

    const std::pair<SessionEvent, std::vector<QString>> cases[] = {
        {event(u"session.started"_s, 10'000), {u"sheet"_s}},
        {event(u"session.stopped"_s, 10'000, {}, u"mail"_s), {u"before"_s}},
        {event(u"session.stopped"_s, 15'050, {}, u"sheet"_s), {u"sheet"_s}},
        {event(u"session.stopped"_s, 15'051, {}, u"sheet"_s), {}},
        {event(u"Session.Start"_s, 10'000, {u"early"_s, u"text"_s}), {u"early"_s}},
        {event(u"evidence.gap"_s, 10'000, {}, u"mail"_s), {u"second"_s}},
        {event(u"focus.point"_s, 10'000, {u"after"_s, u"early"_s, u"before"_s}), {u"early"_s, u"before"_s, u"after"_s}},
        {event(u"x"_s, 10'000, {u"early"_s}, u"mail"_s, appeared), {u"second"_s}},
        {save, {u"after"_s}},
        {typing, {u"before"_s}},
        {event(u"input.click"_s, 10'000, {u"before"_s, u"early"_s}), {u"early"_s, u"before"_s}},
        {event(u"input.click"_s, 10'000, {u"before"_s, u"second"_s}, {}, onDisplay2), {u"second"_s}},
        {event(u"input.click"_s, 10'000, {u"before"_s}, u"mail"_s, onDisplay2), {u"second"_s}},
        {event(u"input.click"_s, 10'000, {u"before"_s}, u"sheet"_s, onDisplay2), {}},
        {event(u"screen.event-keyframe"_s, 10'000, {u"before"_s}), {}},
    };
    for (const auto& [event, pictures] : cases) {
        const AgentVisualEvidencePlan plan = Recording{
            .events = {event},
            .assets = {frame(u"after"_s, 10'900), frame(u"second"_s, 10'600, u"mail"_s, 2),
                       frame(u"sheet"_s, 10'050, u"sheet"_s), frame(u"before"_s, 9900),
                       frame(u"early"_s, 9000)}}.plan();
        EXPECT_EQ(evidenceIn(plan), pictures) << event.type.toStdString() << " at " << event.offsetMs;
    }
}

TEST(AgentVisualEvidencePlanner, TellsWhatEachPictureIsEvidenceOf) {
    SessionEvent click = event(u"input.click"_s, 1000, {u"a"_s});
    SessionEvent start = event(u"session.started"_s, 0, {u"a"_s});
    start.id = id(2);
    const AgentVisualEvidencePlan plan =
        Recording{.events = {start, click},
                  .transcript = {speech(7, 2000), speech(8, 9000), speech(9, 1000, u" \n"_s)},
                  .assets = {frame(u"a"_s, 1000)},
                  .requiredAssetIDs = {u"a"_s, u"unknown"_s}}
            .plan();

    const Entry entry = entryOf(u"a"_s, plan);
    EXPECT_THAT(entry.reasons, ElementsAre(Reason::riskFinding, Reason::sessionStart, Reason::action,
                                           Reason::finalTranscript, Reason::continuity));
    EXPECT_EQ(entry.tier, AgentVisualEvidenceTier::required);
    EXPECT_THAT(entry.sourceEventIDs, ElementsAre(id(1), id(2)));
    EXPECT_THAT(entry.transcriptSegmentIDs, ElementsAre(id(7)));
    EXPECT_EQ(plan.selectionStats.finalTranscriptSegmentCount, 2);
    EXPECT_EQ(plan.selectionStats.representedFinalTranscriptSegmentCount, 1);
}

TEST(AgentVisualEvidencePlanner, NamesTheMomentsWithoutPicture) {
    EXPECT_EQ(Recording().plan().selectionStats.status, Status::withinBudget);

    Recording recording{.events = {event(u"session.started"_s, 0)}, .contexts = {{.id = u"sheet"_s, .offsetMs = 6000}}};
    const QString start = u"event:00000001-0000-0000-0000-000000000000:session-start"_s;
    EXPECT_THAT(recording.plan().selectionStats.missingRequiredEvidenceAnchors, ElementsAre(u"context:sheet"_s, start));
    EXPECT_EQ(recording.plan().selectionStats.status, Status::missingRequiredEvidence);

    recording.assets = {frame(u"a"_s, 5000, u"mail"_s)};
    EXPECT_THAT(recording.plan().selectionStats.missingRequiredEvidenceAnchors, ElementsAre(u"context:sheet"_s));
}

TEST(AgentVisualEvidencePlanner, MissesNoPictureThatTheUserHasTakenOut) {
    SessionEvent removal =
        event(u"evidence.gap"_s, 60'000, {}, {},
              {{u"reason"_s, u"user-removed"_s},
               {u"affectedEventRefs"_s, JSONValue::Array{u"00000001-0000-0000-0000-000000000000"_s}}});
    removal.id = id(2);
    const Recording recording{.events = {event(u"context.snapshot"_s, 100, {}, u"mail"_s), removal},
                              .contexts = {{.id = u"mail"_s}, {.id = u"sheet"_s, .offsetMs = 20'000}}};
    EXPECT_THAT(recording.plan().selectionStats.missingRequiredEvidenceAnchors, ElementsAre(u"context:sheet"_s));
}

TEST(AgentVisualEvidencePlanner, AnUnchangedScreenNeedsNoNewPicture) {
    const AgentVisualEvidencePlan plan =
        Recording{.events = {event(u"context.snapshot"_s, 200, {u"a"_s}, u"context-1"_s),
                             event(u"context.snapshot"_s, 60'200, {u"a"_s}, u"context-3"_s)},
                  .transcript = {speech(7, 62'000)},
                  .assets = {frame(u"a"_s, 100, u"context-1"_s)},
                  .contexts = {{.id = u"context-1"_s, .offsetMs = 0}, {.id = u"context-3"_s, .offsetMs = 60'000}}}
            .plan();
    EXPECT_THAT(plan.selectionStats.missingRequiredEvidenceAnchors, IsEmpty());
    EXPECT_THAT(entryOf(u"a"_s, plan).transcriptSegmentIDs, ElementsAre(id(7)));
}

TEST(AgentVisualEvidencePlanner, KeepsOneOfSeveralPicturesThatShowTheSame) {
    const AgentVisualEvidencePlan plan =
        Recording{.events = {event(u"input.click"_s, 4000, {u"clicked"_s})},
                  .assets = {frame(u"same"_s, 1000, u"mail"_s, 1, u"inbox"_s), frame(u"later"_s, 1300),
                             frame(u"needed"_s, 5000, u"mail"_s, 1, u"inbox"_s),
                             frame(u"other display"_s, 6000, u"mail"_s, 2, u"inbox"_s),
                             frame(u"other context"_s, 7000, u"sheet"_s, 1, u"inbox"_s), frame(u"cell 1"_s, 2100),
                             frame(u"cell 2"_s, 2499), frame(u"next cell"_s, 2500), frame(u"clicked"_s, 2400)},
                  .requiredAssetIDs = {u"needed"_s}}
            .plan();
    EXPECT_THAT(plan.omittedToRepresentativeAssetID,
                ElementsAre(Pair(u"cell 1"_s, u"cell 2"_s), Pair(u"same"_s, u"needed"_s)));
    EXPECT_EQ(plan.aliases.at(0),
              (AgentVisualEvidenceAlias{u"cell 1"_s, u"cell 2"_s, AgentVisualEvidenceAliasReason::sameEventGrid, 399,
                                        false}));
    EXPECT_EQ(plan.aliases.at(1),
              (AgentVisualEvidenceAlias{u"same"_s, u"needed"_s, AgentVisualEvidenceAliasReason::stableVisualState, 4000,
                                        true}));
    EXPECT_EQ(entryOf(u"same"_s, plan).disposition, AgentVisualEvidenceDisposition::representedByAlias);
}

TEST(AgentVisualEvidencePlanner, KeepsTheLastPictureOfEachGrowingText) {
    Recording recording{.assets = {frame(u"Bolt"_s, 1000), frame(u"Bolt, red"_s, 2000), frame(u"Bolt, red, 8"_s, 3000),
                                   frame(u"Nut"_s, 4000), frame(u"Nut, green"_s, 5000)},
                        .budget = 2000};
    for (const auto& asset : recording.assets) {
        recording.events.push_back(event(u"input.click"_s, *asset.capturedAtMs, {asset.id}));
    }
    const auto contain = [&](const QString& earlier, const QString& later) {
        recording.events.push_back(
            event(ContainedPicture::eventType, 6000, {}, {}, ContainedPicture{earlier, later}.payload()));
    };
    contain(u"Bolt"_s, u"Bolt, red"_s);
    contain(u"Bolt, red"_s, u"Bolt, red, 8"_s);
    contain(u"Nut"_s, u"Nut, green"_s);
    contain(u"Nut, green"_s, u"Nut"_s);  // only the caret tells them apart
    contain(u"Nut, green"_s, u"not there"_s);
    const auto plan = recording.plan();
    EXPECT_THAT(plan.retainedAssetIDs, ElementsAre(u"Bolt, red, 8"_s, u"Nut, green"_s));
    EXPECT_EQ(entryOf(u"Bolt"_s, plan).representativeAssetID, u"Bolt, red, 8"_s);
    EXPECT_TRUE(entryOf(u"Bolt"_s, plan).aliasPreservesVisualState);
}

TEST(AgentVisualEvidencePlanner, KeepsWhatStepsNameOrOneThatShowsAllOfIt) {
    const Recording recording{
        .events = {event(ContainedPicture::eventType, 0, {}, {},
                         ContainedPicture{u"Bolt"_s, u"Bolt, red"_s}.payload())},
        .assets = {frame(u"Bolt"_s, 1000), frame(u"Bolt, red"_s, 2000), frame(u"click"_s, 3000),
                   frame(u"a moment later"_s, 3100), frame(u"inbox"_s, 4000, u"mail"_s, 1, u"inbox"_s),
                   frame(u"inbox again"_s, 5000, u"mail"_s, 1, u"inbox"_s)},
        .budget = 0,
        .namedAssetIDs = {u"Bolt"_s, u"click"_s, u"inbox again"_s}};
    EXPECT_THAT(recording.plan().retainedAssetIDs, ElementsAre(u"Bolt, red"_s, u"click"_s, u"inbox"_s));
}

TEST(AgentVisualEvidencePlanner, ThinsOutEvenlyWhatStepsNameWhenItIsTooMuch) {
    Recording recording{.requiredAssetIDs = {u"password"_s}, .budget = 5000};
    for (int minute = 0; minute < 9; ++minute) {
        const QString half = u"half %1"_s.arg(minute), full = u"full %1"_s.arg(minute);
        const QString window = u"window %1"_s.arg(minute);
        recording.assets.push_back(frame(half, minute * 60'000, window));
        recording.assets.push_back(frame(full, minute * 60'000 + 9000, window));
        recording.contexts.push_back({.id = window, .offsetMs = minute * 60'000});
        recording.events.push_back(
            event(ContainedPicture::eventType, minute * 60'000 + 9000, {}, {}, ContainedPicture{half, full}.payload()));
        recording.namedAssetIDs.insert({half, full});
    }
    recording.assets.push_back(frame(u"password"_s, 9 * 60'000));
    const AgentVisualEvidencePlan plan = recording.plan({.maximumBytes = recording.budget});
    EXPECT_THAT(plan.retainedAssetIDs, ElementsAre(u"full 0"_s, u"full 2"_s, u"full 4"_s, u"full 6"_s, u"password"_s));
    EXPECT_EQ(plan.selectionStats.status, Status::requiredEvidenceExceedsBudget);
    EXPECT_EQ(entryOf(u"half 2"_s, plan).representativeAssetID, u"full 2"_s);
    EXPECT_EQ(entryOf(u"half 1"_s, plan).aliasPreservesVisualState, false) << "nothing left shows it";
}

TEST(AgentVisualEvidencePlanner, FollowsOneReplacementToTheNext) {
    const AgentVisualEvidencePlan plan = Recording{
        .assets = {frame(u"a"_s, 100, u"mail"_s, 1, u"inbox"_s), frame(u"b"_s, 900, u"mail"_s, 1, u"inbox"_s),
                   frame(u"c"_s, 400)}}.plan();
    EXPECT_THAT(plan.retainedAssetIDs, ElementsAre(u"c"_s));
    ASSERT_EQ(plan.aliases.size(), 2);
    EXPECT_EQ(plan.aliases[1],
              (AgentVisualEvidenceAlias{u"b"_s, u"c"_s, AgentVisualEvidenceAliasReason::sameEventGrid, 500, false}));
}

TEST(AgentVisualEvidencePlanner, SpendsTheBytesOnWhatMatters) {
    const struct {
        Recording recording;
        std::vector<QString> retained;
        Status status = Status::withinBudget;
    } cases[] = {
        {recordingOf({20'000}, {10}, {10}, {10}, 16'000), {u"r1"_s}, Status::requiredEvidenceExceedsBudget},
        {recordingOf({}, {10}, {10}, {10}, -1), {}},
        // The only picture of an action may take more than its half, but not from what is kept for the narration.
        {recordingOf({2000}, {6000}, {3501, 3500}, {501, 500}, 12'000), {u"r1"_s, u"a1"_s, u"t2"_s, u"c2"_s}},
        {recordingOf({}, {6000, 4000}, {3500}, {500, 100}, 10'000), {u"a2"_s, u"t1"_s, u"c1"_s, u"c2"_s}},
        // What one kind leaves goes to the next, and in the end to any.
        {recordingOf({}, {1000}, {7000}, {}, 10'000), {u"a1"_s, u"t1"_s}},
        {recordingOf({}, {3000, 3000, 3000, 3000}, {}, {}, 10'000), {u"a1"_s, u"a2"_s, u"a4"_s}},
        {recordingOf({}, {}, {4000, 5000}, {6000}, 10'000), {u"t1"_s, u"c1"_s}},
    };
    for (const auto& [recording, retained, status] : cases) {
        const AgentVisualEvidencePlan plan = recording.plan();
        EXPECT_EQ(plan.retainedAssetIDs, retained);
        EXPECT_EQ(plan.selectionStats.status, status);
    }
}

TEST(AgentVisualEvidencePlanner, SpreadsThePicturesOverTheRecording) {
    Recording recording{.assets = {frame(u"start"_s, 0), frame(u"a"_s, 1000), frame(u"middle"_s, 5000),
                                   frame(u"b"_s, 9000), frame(u"end"_s, 10'000)},
                        .requiredAssetIDs = {u"start"_s, u"end"_s},
                        .budget = 3000};
    EXPECT_THAT(recording.plan().retainedAssetIDs, ElementsAre(u"start"_s, u"middle"_s, u"end"_s));
    // The only other picture of this window was taken long ago.
    recording.assets.push_back(frame(u"sheet"_s, 20'000, u"sheet"_s));
    recording.assets.push_back(frame(u"sheet again"_s, 9500, u"sheet"_s));
    recording.requiredAssetIDs.insert(u"sheet"_s);
    recording.budget = 4000;
    EXPECT_THAT(recording.plan().retainedAssetIDs, ElementsAre(u"start"_s, u"sheet again"_s, u"end"_s, u"sheet"_s));
}

TEST(AgentVisualEvidencePlanner, NamesTheClosestPictureForOneLeftOut) {
    const AgentVisualEvidencePlan plan =
        Recording{.assets = {frame(u"mail"_s, 0), frame(u"sheet"_s, 9000, u"sheet"_s), frame(u"a"_s, 8000),
                             frame(u"b"_s, 8000, u"sheet"_s), frame(u"crop"_s, 8000, u"web"_s, {}),
                             frame(u"second"_s, 8000, u"mail"_s, 2)},
                  .requiredAssetIDs = {u"mail"_s, u"sheet"_s},
                  .budget = 2000}
            .plan();
    EXPECT_THAT(plan.omittedToRepresentativeAssetID,
                ElementsAre(Pair(u"a"_s, u"mail"_s), Pair(u"b"_s, u"sheet"_s), Pair(u"crop"_s, u"sheet"_s)));
    EXPECT_EQ(entryOf(u"second"_s, plan).disposition, AgentVisualEvidenceDisposition::unrepresented);
    EXPECT_THAT(visualEvidenceFailureReasons(plan),
                ElementsAre(u"Agent visual evidence omitted 1 visual asset(s) without a representative."_s));
}

TEST(AgentVisualEvidencePlanner, GivesTheSamePlanInAnyOrder) {
    Recording recording = recordingOf({500}, {600, 700, 700}, {800, 900}, {100, 200, 300}, 3000);
    for (std::size_t i = 0; i < recording.events.size(); ++i) recording.events[i].id = id(i);
    recording.contexts = {{.id = u"mail"_s}, {.id = u"sheet"_s}, {.id = u"web"_s, .offsetMs = 5000}};
    for (int i = 0; i < 6; ++i) recording.assets.push_back(frame(u"same time %1"_s.arg(i), 4000, u"web"_s));
    const AgentVisualEvidencePlan plan = recording.plan();
    std::mt19937 random(1);
    for (int i = 0; i < 5; ++i) {
        std::ranges::shuffle(recording.events, random);
        std::ranges::shuffle(recording.transcript, random);
        std::ranges::shuffle(recording.assets, random);
        std::ranges::shuffle(recording.contexts, random);
        EXPECT_EQ(recording.plan(), plan);
    }
}

TEST(AgentVisualEvidencePlanner, SurvivesDamagedRecordings) {
    constexpr qint64 latest = std::numeric_limits<qint64>::max();
    constexpr qint64 earliest = std::numeric_limits<qint64>::min();
    Recording recording = recordingOf({latest, latest}, {latest}, {latest}, {}, latest);
    recording.events = {event(u"user.saved"_s, latest), event(u"user.saved"_s, earliest)};
    recording.events[0].durationMs = latest;
    recording.assets.push_back(frame(u"r1"_s, latest, u"mail"_s, 1, u"inbox"_s));
    recording.assets.push_back(frame(u"x"_s, earliest, u"mail"_s, 1, u"inbox"_s));
    recording.assets.push_back(frame(u"x"_s, latest, u"mail"_s, 1, u"inbox"_s));
    EXPECT_EQ(recording.plan().selectionStats.inputVisualBytes, latest);
}
