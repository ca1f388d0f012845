#include "UI/Presence/OrvelWorkbenchMoment.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using Kind = OrvelWorkbenchMoment::Kind;
using Situation = OrvelWorkbenchMoment::Situation;
using Section = OrvelWorkbenchNavigation::OrvelSettingsSection;
using Delivery = VantleClipboardDeliveryState;

TEST(OrvelWorkbenchMoment, SaysWhatMattersMost) {
    // Each line takes the word from all above it.
    Situation now;
    const auto kind = [&now] { return OrvelWorkbenchMoment::of(now).kind; };
    EXPECT_EQ(kind(), Kind::empty);
    now.hasTasks = true;
    EXPECT_EQ(kind(), Kind::waitingForSelection);
    now.hasNewResult = true;
    EXPECT_EQ(kind(), Kind::completed);
    const VantleTaskRecord task{.id = QUuid::createUuid()};
    now.selectedTask = &task;
    EXPECT_EQ(kind(), Kind::bundle);
    BackgroundWorkJob recording{.phase = BackgroundWorkJob::Phase::transcribing};
    now.shownRecording = &recording;
    EXPECT_EQ(kind(), Kind::packaging) << "the page is about it, not about the selected task";
    recording.phase = BackgroundWorkJob::Phase::failed;
    recording.errorMessage = u"No space"_s;
    EXPECT_EQ(OrvelWorkbenchMoment::of(now).presentation().message, u"No space"_s);
    now.missingPermissions = 1;
    EXPECT_EQ(kind(), Kind::needsPermission);
    now.notice = u"Disk full"_s;
    EXPECT_EQ(OrvelWorkbenchMoment::of(now).presentation().message, u"Disk full"_s);
    now.settings = Section::Trash;
    EXPECT_EQ(kind(), Kind::settings);
    now.isAwaitingTaskName = true;
    EXPECT_EQ(kind(), Kind::newTaskNeedsName);
    now.isRecording = true;
    EXPECT_EQ(kind(), Kind::recording);
    now.isPackaging = true;
    EXPECT_EQ(kind(), Kind::packaging);
}

TEST(OrvelWorkbenchMoment, FollowsTheSelectedTaskToTheClipboard) {
    const VantleTaskRecord task{.id = QUuid::createUuid()};
    const auto moment = [&task](const Delivery& delivery) {
        return OrvelWorkbenchMoment::of({.selectedTask = &task, .hasTasks = true, .delivery = delivery});
    };
    const std::pair<Delivery::Kind, Kind> cases[] = {
        {Delivery::Kind::verifying, Kind::checking},
        {Delivery::Kind::upgradeRequired, Kind::upgradeRequired},
        {Delivery::Kind::contentNotReady, Kind::blocked},
        {Delivery::Kind::replaced, Kind::clipboardReplaced},
        {Delivery::Kind::sourceChanged, Kind::failed},
        {Delivery::Kind::failed, Kind::failed},
        {Delivery::Kind::ready, Kind::bundle},
    };
    for (const auto& [state, expected] : cases) {
        EXPECT_EQ(moment({.kind = state, .taskID = task.id}).kind, expected);
        EXPECT_EQ(moment({.kind = state, .taskID = QUuid::createUuid()}).kind, Kind::bundle) << "of another task";
    }
    const Delivery old{.kind = Delivery::Kind::upgradeRequired, .taskID = task.id, .detail = u"1.0"_s};
    EXPECT_TRUE(moment(old).presentation().message.startsWith(u"Bundle 1.0 will not"));

    const Delivery damaged{.kind = Delivery::Kind::failed, .taskID = task.id, .detail = u"why"_s};
    EXPECT_EQ(moment(damaged).presentation().message, Delivery::cannotBeHandedOver()) << "its page says why";

    const Delivery silent{.kind = Delivery::Kind::contentNotReady,
                          .taskID = task.id,
                          .readiness = {{.issues = {{.code = u"no_final_narration"_s, .summary = u"缺少讲解"_s}}}}};
    EXPECT_TRUE(moment(silent).presentation().message.startsWith(u"No usable explanation"));

    VantleTaskRecord unnamed = task;
    unnamed.titleOrigin = VantleTaskTitleOrigin::automatic;
    EXPECT_EQ(OrvelWorkbenchMoment::of({.selectedTask = &unnamed, .delivery = old}).kind, Kind::needsName);
}

TEST(OrvelWorkbenchMoment, CountsWhatIsMissing) {
    const std::pair<int, QString> cases[] = {
        {0, u"All 3 required permissions are ready"_s},
        {2, u"2 required permissions remain"_s},
    };
    for (const auto& [missing, title] : cases) {
        const auto moment = OrvelWorkbenchMoment::of({.settings = Section::Permissions, .missingPermissions = missing});
        EXPECT_EQ(moment.presentation().title, title);
    }
}
