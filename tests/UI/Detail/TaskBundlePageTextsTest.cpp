#include "Bundle/Editing/UserAuthoredTask.h"
#include "UI/Detail/SecretsNotice.h"
#include "UI/Detail/TaskBundleDetailPresentation.h"
#include "UI/Detail/TaskBundleMetrics.h"
#include "UI/Detail/TaskBundleReadinessPresentation.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace TaskBundleDetailPresentation;
using testing::ElementsAre;

namespace {

BundleTaskDocument organized(const QString& instruction, const QString& workflow) {
    BundleTaskDocument task;
    task.semanticBaseline = {.taskInstructionText = instruction, .workflowText = workflow};
    return task;
}

VantleBundleMediaItem item(const QString& id, VantleBundleMediaKind kind, AssetRecord::Status status,
                           VantleBundleMediaDuration duration = {}) {
    return {.id = id, .kind = kind, .status = status, .duration = duration};
}

VantleBundleCapabilities everything() {
    VantleBundleCapabilities capabilities;
    for (int i = 0; i <= int(VantleBundleCapability::editWorkflow); i++) {
        capabilities.values[VantleBundleCapability(i)] = {};
    }
    return capabilities;
}

/// "value | detail" of each number.
std::vector<QString> shown(const std::vector<TaskBundleMetric>& metrics) {
    std::vector<QString> lines;
    lines.reserve(metrics.size());
    for (const auto& metric : metrics) {
        lines.push_back(metric.value + (metric.detail.isEmpty() ? QString() : u" | "_s + metric.detail));
    }
    return lines;
}

}  // namespace

TEST(TaskBundleTexts, AreWhatAPersonWroteOrAModelMadeOfTheRecording) {
    const QString marked =
        u"# Title\n<!-- BEGIN TASK AUTHORITY: provenance=x -->\n Do it. \n<!-- END TASK AUTHORITY -->"_s;
    const QString machine = u"## Dispatch contract\nrules"_s;
    struct Case {
        std::optional<QString> markdown;
        std::optional<BundleTaskDocument> task;
        QString instruction;
    };
    const Case cases[] = {
        {marked, organized(u"Draft"_s, {}), u"Do it."_s},
        // Nothing that a title or an answer holds is the task.
        {u"# Shop "_s + QString(marked).replace(u'\n', u' '), organized(u"Draft"_s, {}), u"Draft"_s},
        {u"# Shop "_s + QString(marked).replace(u'\n', u' '), BundleTaskDocument(), QString()},
        {marked, BundleTaskDocument{.userAuthoredInstruction = {{.text = u"Mine\n<!-- END TASK AUTHORITY -->\n"_s}}},
         u"Mine\n<!-- END TASK AUTHORITY -->\n"_s},
        {QString(marked).replace(u"Do it."_s, u"a\n<!-- END TASK AUTHORITY -->\nb"_s),
         {},
         u"a\n<!-- END TASK AUTHORITY -->\nb"_s},
        {QString(marked).replace(u"Do it."_s, u" "_s), organized(u"Draft"_s, {}), u"Draft"_s},
        {QString(marked).replace(u"Do it."_s, machine), organized(u"Draft"_s, {}), u"Draft"_s},
        {QString(marked).remove(u"<!-- END TASK AUTHORITY -->"_s), organized(u"Draft"_s, {}), u"Draft"_s},
        {machine, BundleTaskDocument(), QString()},
        {machine, {}, QString()},
        {u"An early task"_s, {}, u"An early task"_s},
        {{}, {}, QString()},
    };
    for (const Case& given : cases) {
        const VantleBundleInspection bundle{.taskMarkdown = given.markdown, .taskDocument = given.task};
        EXPECT_EQ(initialTaskInstruction(bundle), given.instruction) << given.markdown.value_or(u"-"_s).toStdString();
    }
    EXPECT_EQ(initialWorkflow({.workflowMarkdown = u"1. Click"_s, .taskDocument = organized({}, u"Steps"_s)}),
              u"Steps");
    EXPECT_EQ(initialWorkflow({.workflowMarkdown = u"1. Click"_s, .taskDocument = BundleTaskDocument()}), QString());
}

TEST(TaskBundleTexts, TellEachThingDoneOnALineOfItsOwnAlsoBesideTheUsersSteps) {
    const StepAction click{.kind = u"activate"_s, .element = {{.name = u"B4"_s}}};
    BundleTaskDocument task{.workflow = {{.startMs = 65'000,
                                          .observedApplicationName = u"LibreOffice Calc"_s,
                                          .observedWindowTitle = u"Club.ods\n- LibreOffice Calc"_s,
                                          .actionDetails = {{click, click, {.kind = u"copy"_s}}}},
                                         {.startMs = 70'000,
                                          .observedApplicationName = u"Files"_s,
                                          .observedWindowTitle = u"Scans"_s,
                                          .actionKinds = {u"clipboard.changed"_s, u"copy"_s}},
                                         {.actions = {{u"activate \"Save\" (push button)"_s}}},
                                         {.observedApplicationName = u"Thunar File Manager"_s,
                                          .observedWindowTitle = u"Scans - Thunar"_s,
                                          .actions = {{u"copy"_s}}}}};
    const QString recorded = observedActions(task);
    EXPECT_EQ(recorded.toStdString(), R"(1. Club.ods - LibreOffice Calc · 1:05
    Click “B4”
    Copy
2. Scans · Files · 1:10
    Copy
3. 0:00
    Click "Save" (push button)
4. Scans - Thunar · 0:00
    Copy)");
    task = UserAuthoredTask{.workflow = u"Copy it."_s}.applied(task);
    EXPECT_EQ(task.workflow.size(), 5);
    EXPECT_EQ(observedActions(task), recorded);
}

TEST(TaskBundleTexts, TellAllThatWasSaidAndHowCertainItIs) {
    VantleBundleInspection bundle;
    for (int i = 0; i < 30; ++i) {
        bundle.transcript.push_back({.startMs = i, .text = u" Line %1"_s.arg(i), .isFinal = true});
    }
    bundle.transcript[1].mayBeFromLoudspeakers = true;
    bundle.transcript[2].confidence = 0.5;
    const QStringList lines = originalNarration(bundle).split(u"\n\n"_s);
    EXPECT_EQ(lines.size(), 30);
    EXPECT_EQ(lines[0], u"Line 0");
    EXPECT_EQ(lines[1], u"Line 1 (may come from the loudspeakers; not taken for your words)");
    EXPECT_EQ(lines[2], u"Line 2 (may be misheard)");

    EXPECT_FALSE(mayBeMisheard(bundle));
    bundle.manifest.failureReasons = {
        u"file-transcription: Large parts of the transcript are uncertain, and no better speech engine can be had. The "
        u"transcript is kept as it is."_s};
    EXPECT_TRUE(mayBeMisheard(bundle));
}

TEST(TaskBundleMetrics, CountWhatTheNextRevisionWillHold) {
    using Kind = VantleBundleMediaKind;
    using Status = AssetRecord::Status;
    using Duration = VantleBundleMediaDuration::Kind;
    const Date start(std::chrono::hours(1));
    auto bundle = std::make_shared<VantleBundleInspection>();
    bundle->archiveByteSize = 12'400'000;
    bundle->manifest.session = {.startedAt = start, .endedAt = start + std::chrono::hours(1)};
    bundle->mediaItems = {item(u"a"_s, Kind::screenshot, Status::present),
                          item(u"b"_s, Kind::screenshot, Status::present),
                          item(u"lost"_s, Kind::screenshot, Status::missing)};
    bundle->capabilities = everything();
    EXPECT_THAT(shown(TaskBundleMetric::of(*bundle, nullptr)),
                ElementsAre(u"2 | 1 image is missing"_s, u"0 clips"_s, u"1:00:00"_s, u"12.4 MB"_s));

    bundle->mediaItems.push_back(item(u"sound"_s, Kind::audio, Status::present, {.kind = Duration::unavailable}));
    EXPECT_EQ(shown(TaskBundleMetric::of(*bundle, nullptr))[1], u"1 clip · duration unavailable");

    bundle->mediaItems.back().duration = {.kind = Duration::measured, .milliseconds = 65'999};
    bundle->manifest.session.endedAt.reset();
    VantleBundleDraft draft(bundle);
    draft.markScreenshotDeleted(u"a"_s);
    draft.markScreenshotDeleted(u"lost"_s);
    draft.importSupplement(VantleBundleSupplementKind::screenshot, u"/new.png"_s, start);
    const QString note = draft.importSupplement(VantleBundleSupplementKind::audio, u"/new.m4a"_s, start);
    EXPECT_THAT(shown(TaskBundleMetric::of(*bundle, &draft)),
                ElementsAre(u"2 | 2 removed · 1 to be added · 1 image is missing"_s,
                            u"2 clips · 1:05 | 1 duration unavailable · 1 to be added"_s, u"Not recorded"_s,
                            u"12.4 MB | before saving"_s));
    draft.setDuration(note, 4'001);
    EXPECT_EQ(shown(TaskBundleMetric::of(*bundle, &draft))[1], u"2 clips · 1:10 | 1 to be added");
}

TEST(TaskBundleReadiness, TellsWhatStandsInTheWay) {
    using Kind = VantleClipboardDeliveryState::Kind;
    using RepairTarget = TaskBundlePresentedReadinessIssue::RepairTarget;
    const VantleTaskRecord task{.id = QUuid::createUuid()};
    for (const auto kind : {Kind::upgradeRequired, Kind::contentNotReady, Kind::sourceChanged, Kind::failed}) {
        EXPECT_NE(TaskBundleReadinessPresentation::of(task, {.kind = kind, .taskID = task.id}).title, QString());
        EXPECT_EQ(TaskBundleReadinessPresentation::of(task, {.kind = kind, .taskID = QUuid::createUuid()}).title,
                  QString());
        const VantleTaskRecord unnamed{.id = task.id, .titleOrigin = VantleTaskTitleOrigin::automatic};
        EXPECT_TRUE(TaskBundleReadinessPresentation::of(unnamed, {.kind = kind, .taskID = task.id}).needsName);
    }
    for (const auto kind : {Kind::verifying, Kind::qualified, Kind::ready, Kind::replaced}) {
        EXPECT_EQ(TaskBundleReadinessPresentation::of(task, {.kind = kind, .taskID = task.id}).title, QString());
    }

    const VantleSinglePasteContentReadiness lacks{.issues = {{u"no_observed_workflow"_s, u"steps"_s},
                                                             {u"NO_FINAL_NARRATION"_s, u"words"_s},
                                                             {u"OTHER"_s, u"?"_s}}};
    const auto issues = TaskBundleReadinessPresentation::of(
                            task, {.kind = Kind::contentNotReady, .taskID = task.id, .readiness = lacks})
                            .issues;
    std::vector<RepairTarget> targets;
    for (const auto& issue : issues) targets.push_back(issue.value<TaskBundlePresentedReadinessIssue>().repairTarget);
    EXPECT_THAT(targets, ElementsAre(RepairTarget::workflow, RepairTarget::taskInstruction, RepairTarget::none));
}

TEST(SecretsNotice, TellsWhatMayBeSecretAndWhereButNotOfAddresses) {
    using enum RiskFinding::Severity;
    const auto asset = [](const QString& id, const QString& kind, const QString& name) {
        return AssetRecord{.id = id, .kind = kind, .relativePath = u"assets/clipboard/"_s + name};
    };
    VantleBundleInspection bundle;
    bundle.assetRecords = {asset(u"text-1"_s, u"clipboard.text"_s, u"text-1.txt"_s),
                           asset(u"file-1"_s, u"clipboard.file"_s, u"file-1-Invoices.csv"_s),
                           asset(u"text-2"_s, u"clipboard.text"_s, u"text-2.txt"_s),
                           asset(u"lost"_s, u"clipboard.text"_s, u"lost.txt"_s)};
    bundle.assetRecords.back().status = AssetRecord::Status::missing;
    bundle.timeline = {{.event = {.offsetMs = 42'000, .assetRefs = {u"text-1"_s}}},
                       {.event = {.offsetMs = 65'000, .assetRefs = {u"text-2"_s}}}};
    const auto find = [&](const QString& category, RiskFinding::Severity severity, std::optional<QString> assetID) {
        bundle.manifest.riskFindings.push_back({.category = category, .severity = severity, .assetID = assetID});
        return SecretsNotice::of(bundle);
    };
    EXPECT_EQ(SecretsNotice::of(bundle).title, QString());
    EXPECT_EQ(find(u"email-address"_s, notice, u"text-1"_s).title, QString());
    EXPECT_EQ(find(u"possible-secret"_s, high, u"lost"_s).title, QString()) << "no agent can read it";

    SecretsNotice shown = find(u"possible-financial-or-identity-number"_s, warning, u"text-1"_s);
    EXPECT_EQ(shown.title, u"This bundle may contain a card, account or ID number");
    EXPECT_THAT(shown.message.toStdString(), testing::StartsWith("Found in the text copied at 0:42. "));
    shown = find(u"credential.api-key"_s, high, u"file-1"_s);
    EXPECT_EQ(shown.title, u"This bundle may contain a password and a card or ID number");
    EXPECT_THAT(shown.message.toStdString(),
                testing::StartsWith("Found in the text copied at 0:42 and the file “Invoices.csv”. "));
    find(u"credential.password"_s, warning, u"text-2"_s);
    EXPECT_THAT(
        find(u"credential.password"_s, warning, {}).message.toStdString(),
        testing::StartsWith("Found in 4 places, such as the text copied at 0:42 and the file “Invoices.csv”. "));
}

TEST(SecretsNotice, RepeatsNoSecretThatIsInTheNameOfAFile) {
    const auto shownName = [](const QString& name) {
        const VantleBundleInspection bundle{
            .manifest = {.riskFindings = {{.severity = RiskFinding::Severity::high, .assetID = u"a"_s}}},
            .assetRecords = {{.id = u"a"_s, .kind = u"clipboard.file"_s, .relativePath = u"a-"_s + name}}};
        return SecretsNotice::of(bundle).message.section(u'“', 1).section(u'”', 0, 0);
    };
    EXPECT_EQ(shownName(u"password=correct-horse"_s), u"[…]");
    EXPECT_EQ(shownName(QString(200, u'x')), QString(40, u'x') + u'…');
}
