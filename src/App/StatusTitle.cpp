#include "App/StatusTitle.h"

#include "App/Activity.h"
#include "App/Setup/PermissionSetup.h"
#include "Core/Text/AppText.h"

QString statusTitle(const Activity& activity, const PermissionSetup& permissions) {
    if (activity.isPackaging()) return AppText::packaging();
    if (activity.isPreparing()) return AppText::bilingual(u"正在准备采集…", u"Preparing capture…");
    if (activity.isRecording()) return AppText::recording();
    if (activity.isAwaitingTaskName()) return AppText::bilingual(u"等你给这项工作取名", u"Waiting for a workflow name");
    return permissions.hasCorePermissions() ? AppText::ready() : AppText::permissionNeeded();
}
