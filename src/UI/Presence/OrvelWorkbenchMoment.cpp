#include "UI/Presence/OrvelWorkbenchMoment.h"

#include "Core/Text/AppText.h"
#include "UI/Detail/TaskBundleReadinessPresentation.h"
#include "UI/Library/BackgroundJobStatus.h"

using Moment = OrvelWorkbenchMoment;
using Kind = OrvelWorkbenchMoment::Kind;

namespace {

std::optional<Moment> clipboardMoment(const VantleClipboardDeliveryState& delivery, const QUuid& selectedTaskID) {
    using State = VantleClipboardDeliveryState::Kind;
    if (delivery.taskID != selectedTaskID) return std::nullopt;
    switch (delivery.kind) {
        case State::verifying:
            return Moment{.kind = Kind::checking};
        case State::upgradeRequired:
            return Moment{.kind = Kind::upgradeRequired, .detail = delivery.detail};
        case State::contentNotReady:
            return Moment{
                .kind = Kind::blocked,
                .detail = delivery.readiness && !delivery.readiness->issues.empty()
                              ? TaskBundlePresentedReadinessIssue::of(delivery.readiness->issues.front()).summary
                              : AppText::bilingual(u"还缺少一项关键任务信息。",
                                                   u"One important task detail is still missing.")};
        case State::replaced:
            return Moment{.kind = Kind::clipboardReplaced};
        case State::sourceChanged:
            return Moment{.kind = Kind::failed,
                          .detail = AppText::bilingual(u"工作包已变化，请重新打开检查。",
                                                       u"The work bundle changed. Reopen it to check.")};
        case State::failed:  // why is on the page of the task
            return Moment{.kind = Kind::failed, .detail = VantleClipboardDeliveryState::cannotBeHandedOver()};
        case State::idle:
        case State::qualified:
        case State::ready:
            return std::nullopt;
    }
    Q_UNREACHABLE();
}

Moment recordingMoment(const BackgroundWorkJob& job, double progress) {
    const bool isInHand = isActive(job.phase) && job.phase != BackgroundWorkJob::Phase::queued;
    if (isActive(job.phase)) return {.kind = Kind::packaging, .progress = isInHand ? progress : 0};
    return {.kind = Kind::failed, .detail = job.errorMessage.value_or(title(job))};
}

}  // namespace

Moment Moment::of(const Situation& now) {
    if (now.isPackaging) return {.kind = Kind::packaging, .progress = now.packagingProgress};
    if (now.isRecording) return {.kind = Kind::recording};
    if (now.isAwaitingTaskName) return {.kind = Kind::newTaskNeedsName};
    if (now.settings) {
        return {.kind = Kind::settings,
                .section = *now.settings,
                .missingPermissions = now.missingPermissions,
                .updatesItself = now.updatesItself};
    }
    if (now.notice) return {.kind = Kind::failed, .detail = *now.notice};
    if (now.missingPermissions > 0) return {.kind = Kind::needsPermission};
    if (now.shownRecording) return recordingMoment(*now.shownRecording, now.packagingProgress);
    if (!now.selectedTask) {
        if (now.hasNewResult) return {.kind = Kind::completed};
        return {.kind = now.hasTasks ? Kind::waitingForSelection : Kind::empty};
    }
    if (now.selectedTask->titleOrigin == VantleTaskTitleOrigin::automatic) return {.kind = Kind::needsName};
    return clipboardMoment(now.delivery, now.selectedTask->id).value_or(Moment{.kind = Kind::bundle});
}
