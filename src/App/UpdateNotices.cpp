#include "App/UpdateNotices.h"

#include "App/Activity.h"
#include "App/Notices.h"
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

void tellThatUpdateIsBeingInstalled(Notices& notices) {
    notices.post(AppText::bilingual(u"正在安装更新", u"An Update Is Being Installed"),
                 AppText::bilingual(u"安装完成后，岚序会自动退出。", u"Pemble quits as soon as that is done."),
                 /*showsDesktopBubble*/ true);
}

void tellThatUpdateIsInstalled(Notices& notices) {
    notices.post(AppText::bilingual(u"更新已安装", u"The Update Is Installed"),
                 AppText::bilingual(u"下次打开岚序时使用新版本。", u"Pemble uses it from the next start on."));
}

void tellThatUpdateFailed(Notices& notices, const std::exception_ptr& error) {
    notices.present(error, AppText::bilingual(u"无法安装更新", u"Could Not Install the Update"));
}
