#include "App/UpdateBlockingReason.h"

#include "App/Activity.h"
#include "Core/Text/AppText.h"

QString updateBlockingReason(const Activity& activity) {
    if (activity.isRecording() || activity.isPreparing())
        return AppText::bilingual(u"请先结束录制，再安装更新。", u"Finish the recording before installing an update.");
    if (activity.isPackaging() || activity.isAwaitingTaskName() || activity.state().hasActiveJobs)
        return AppText::bilingual(u"请先完成或暂停保存当前录制，再安装更新。",
                                  u"Finish or safely pause the current recording before updating.");
    if (activity.state().isSavingRevision || activity.isEditing())
        return AppText::bilingual(u"请先保存或放弃当前编辑，再安装更新。",
                                  u"Save or discard the current edits before updating.");
    if (activity.isMutatingRecoveryEntries())
        return AppText::bilingual(u"请等待材料恢复完成，再安装更新。",
                                  u"Wait for the recovery operation before updating.");
    return {};
}
