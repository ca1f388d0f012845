#include "UI/Presence/OrvelWorkbenchMomentPresentation.h"

#include "App/Setup/PermissionSetup.h"
#include "Bundle/Trash/RecoveryStore.h"
#include "Core/Text/AppText.h"
#include "UI/Presence/OrvelWorkbenchMoment.h"

#include <algorithm>

using Moment = OrvelWorkbenchMoment;
using Kind = OrvelWorkbenchMoment::Kind;
using Presentation = OrvelWorkbenchMomentPresentation;
using Section = OrvelWorkbenchNavigation::OrvelSettingsSection;
using enum WorkbenchBubble::Tint;
using enum WorkbenchBubble::Action;

namespace {

constexpr int requiredPermissions = PermissionSetup::needed.size();

QString text(QStringView chinese, QStringView english, const AppText::Values& values = {}) {
    return AppText::bilingual(chinese, english, values);
}

Presentation permissionsPresentation(int missing) {
    const bool isReady = missing <= 0;
    Presentation result{
        .title = isReady ? text(u"%1 项必要权限已就绪", u"All %1 required permissions are ready", {requiredPermissions})
                         : text(u"还差 %1 项必要权限",
                                missing == 1 ? u"1 required permission remains" : u"%1 required permissions remain",
                                {std::min(missing, requiredPermissions)}),
        .message = isReady ? text(u"可以开始录制了。", u"You can start recording.")
                           : text(u"准备好后，我就能开始记录。", u"Once they are ready, I can start recording."),
        .symbol = isReady ? QStringLiteral("checkmark.shield.fill") : QStringLiteral("exclamationmark.shield.fill"),
        .tint = isReady ? Green : Orange,
        .assetCandidates = {
            QStringLiteral("OrvelMotion_settingsPermissions"),
            isReady ? QStringLiteral("OrvelMotion_completed") : QStringLiteral("OrvelMotion_permissionWait")}};
    result.accessibilityLabel = text(u"岚序提醒：%1。%2", u"Pemble says: %1. %2", {result.title, result.message});
    return result;
}

Presentation settingsPresentation(const Moment& moment) {
    switch (moment.section) {
        case Section::Persona:
            return {text(u"选一位你喜欢的实习生", u"Choose the intern you prefer"),
                    text(u"形象和对白会一起切换，工作包和权限不会变。",
                         u"The character and dialogue change together; work bundles and permissions do not."),
                    QStringLiteral("person.crop.circle.badge.checkmark"),
                    Blue,
                    {QStringLiteral("OrvelMotion_settingsCharacter"), QStringLiteral("OrvelCompanion")},
                    AppText::verbatimBilingual(u"在这里选择岚序或苓舟", u"Choose Pemble or Irvessa here")};
        case Section::Permissions:
            return permissionsPresentation(moment.missingPermissions);
        case Section::General:
            return {text(u"把使用习惯调顺手", u"Tune Pemble to your workflow"),
                    text(u"快捷键和启动方式都在这里。", u"Your shortcut and startup preferences live here."),
                    QStringLiteral("slider.horizontal.3"),
                    Blue,
                    {QStringLiteral("OrvelMotion_settingsGeneral"), QStringLiteral("OrvelMotion_adjustBadge")},
                    text(u"岚序正在陪你调整通用设置", u"Pemble is helping you adjust General settings")};
        case Section::Agent:
            return {
                text(u"设置模型和常用 Agent", u"Models and Agents"),
                text(u"模型帮我整理任务，Agent 负责完成它们。",
                     u"The model helps me organize your tasks; the Agents carry them out."),
                QStringLiteral("sparkles"),
                Blue,
                {QStringLiteral("OrvelMotion_settingsAgent"), QStringLiteral("OrvelMotion_inspectFolder")},
                text(u"岚序正在陪你检查并打开常用 Agent", u"Pemble is helping you check and open your usual Agents")};
        case Section::Updates:
            return {moment.updatesItself ? text(u"在这里检查更新", u"Check for updates here")
                                         : text(u"我的版本在这里", u"My version is here"),
                    moment.updatesItself
                        ? text(u"这里有当前版本和检查入口。", u"The current version and the update check are here.")
                        : text(u"报告问题时，可以附上这个版本号。", u"Mention it when you report a problem."),
                    QStringLiteral("arrow.triangle.2.circlepath"),
                    Blue,
                    {QStringLiteral("OrvelMotion_settingsUpdates"), QStringLiteral("OrvelMotion_preparing")},
                    moment.updatesItself ? text(u"岚序正在陪你检查更新", u"Pemble is helping you check for updates")
                                         : text(u"岚序告诉你当前版本", u"Pemble tells you its version")};
        case Section::Trash:
            static_assert(RecoveryStore::retention == std::chrono::days(7), "The texts below name the days.");
            return {
                text(u"放错的文件，还能找回来", u"Bring back something you removed"),
                text(u"恢复后，一切都和原来一样。", u"What you restore is just as it was."),
                QStringLiteral("trash"),
                Blue,
                {QStringLiteral("OrvelMotion_settingsTrash"), QStringLiteral("OrvelMotion_inspectFolder")},
                text(u"岚序陪你找回七天内删除的内容", u"Pemble helps restore items removed in the last seven days")};
    }
    Q_UNREACHABLE();
}

}  // namespace

Presentation Moment::presentation() const {
    switch (kind) {
        case Kind::packaging:
            return {text(u"我在整理", u"I am organizing it"),
                    text(u"工作包生成后会回到这里。", u"The bundle will return here when it is ready."),
                    QStringLiteral("shippingbox.fill"),
                    Blue,
                    {QStringLiteral("OrvelMotion_organizing"), QStringLiteral("OrvelNotebookWritingV2")},
                    text(u"岚序在整理", u"Pemble is organizing"),
                    None,
                    progress};
        case Kind::recording:
            return {text(u"我在认真记", u"I am taking notes"),
                    text(u"屏幕、讲解和重点都会收进工作包。",
                         u"The screen, narration, and key details will go into the bundle."),
                    QStringLiteral("pencil.line"),
                    Red,
                    {QStringLiteral("OrvelNotebookWritingV2"), QStringLiteral("OrvelMotion_preparing")},
                    AppText::orvelRecording()};
        case Kind::newTaskNeedsName:
            return {text(u"给这项新工作命个名吧", u"Name this new workflow"),
                    text(u"录制已结束，取好名字我再把它整理成工作包。",
                         u"Recording is finished. Give it a name, then I will organize the work bundle."),
                    QStringLiteral("pencil"),
                    Blue,
                    {QStringLiteral("OrvelMotion_inspectFolder"), QStringLiteral("OrvelMotion_completed")},
                    text(u"岚序正在等待你给新工作命名", u"Pemble is waiting for you to name the new workflow"),
                    OpenNewTaskNaming};
        case Kind::settings:
            return settingsPresentation(*this);
        case Kind::failed:
            return {text(u"这里需要你看一下", u"This needs your attention"),
                    detail,
                    QStringLiteral("exclamationmark.triangle.fill"),
                    Orange,
                    {QStringLiteral("OrvelMotion_failed")},
                    text(u"岚序需要帮忙", u"Pemble needs help")};
        case Kind::needsPermission:
            return {text(u"还差几项必要设置", u"A few required items remain"),
                    text(u"完成后我才会开始记录。", u"I will only start recording after they are ready."),
                    QStringLiteral("exclamationmark.shield.fill"),
                    Orange,
                    {QStringLiteral("OrvelMotion_permissionWait"), QStringLiteral("OrvelMotion_adjustBadge")},
                    text(u"岚序在提醒你", u"Pemble needs your attention"),
                    OpenRequiredSetup};
        case Kind::completed:
            return {text(u"工作包整理好了", u"The work bundle is ready"),
                    text(u"检查后再交给常用 Agent。", u"Review it before handing it to an Agent."),
                    QStringLiteral("checkmark.circle.fill"),
                    Green,
                    {QStringLiteral("OrvelMotion_completed")},
                    text(u"岚序已整理好工作包", u"Pemble has finished the work bundle")};
        case Kind::empty:
            return {text(u"给我演示一项新工作吧", u"Show me a new workflow"),
                    text(u"点上面的按钮，照平时那样做一遍，我会认真记。",
                         u"Use the button above and do it as usual. I will take careful notes."),
                    QStringLiteral("record.circle"),
                    Blue,
                    {QStringLiteral("OrvelMotion_blankStare"), QStringLiteral("OrvelMotion_breathing")},
                    text(u"岚序，数字实习生", u"Pemble, digital intern")};
        case Kind::waitingForSelection:
            return {text(u"选一个工作包吧", u"Choose a work bundle"),
                    text(u"我陪你一起检查。", u"I will review it with you."),
                    QStringLiteral("shippingbox"),
                    Blue,
                    {QStringLiteral("OrvelMotion_breathing"), QStringLiteral("OrvelMotion_inspectFolder")},
                    text(u"岚序，数字实习生", u"Pemble, digital intern")};
        case Kind::needsName:
            return {text(u"给这个工作命个名吧", u"Give this workflow a name"),
                    text(u"点选中行右侧的小铅笔再改名。", u"Use the small pencil on the selected row to rename it."),
                    QStringLiteral("pencil"),
                    Blue,
                    {QStringLiteral("OrvelMotion_inspectFolder"), QStringLiteral("OrvelMotion_completed")},
                    text(u"岚序提醒你给工作命名", u"Pemble is reminding you to name the workflow")};
        case Kind::checking:
            return {text(u"我先检查能不能栖递", u"I am checking whether this is ready"),
                    text(u"正在检查任务、步骤和文件。", u"Checking the task, steps, and files."),
                    QStringLiteral("checkmark.shield.fill"),
                    Blue,
                    {QStringLiteral("OrvelMotion_inspectFolder"), QStringLiteral("OrvelNotebookWritingV2")},
                    text(u"岚序正在检查工作包", u"Pemble is checking the work bundle")};
        case Kind::upgradeRequired:
            return {
                detail.isEmpty() ? text(u"这个包来自别处", u"This bundle comes from elsewhere")
                                 : text(u"这个旧包要先升级", u"Upgrade this earlier bundle first"),
                detail.isEmpty()
                    ? text(u"先看看内容，再保存为你自己的版本。", u"Look it over, then save a version of your own.")
                    : text(u"Bundle %1 不会直接进入剪贴板；升级时会保留原包。",
                           u"Bundle %1 will not enter the clipboard directly. Upgrading preserves the original.",
                           {detail}),
                QStringLiteral("arrow.up.circle.fill"),
                Orange,
                {QStringLiteral("OrvelMotion_inspectFolder"), QStringLiteral("OrvelMotion_permissionWait")},
                detail.isEmpty()
                    ? text(u"岚序提醒你先保存自己的版本", u"Pemble is reminding you to save a version of your own")
                    : text(u"岚序提醒你先升级旧工作包", u"Pemble is reminding you to upgrade the earlier work bundle")};
        case Kind::blocked:
            return {text(u"工作包还不完整", u"The work bundle is still incomplete"),
                    detail,
                    QStringLiteral("exclamationmark.triangle.fill"),
                    Orange,
                    {QStringLiteral("OrvelMotion_failed"), QStringLiteral("OrvelMotion_permissionWait")},
                    text(u"岚序发现工作包还不完整", u"Pemble found that the work bundle is still incomplete")};
        case Kind::clipboardReplaced:
            return {text(u"剪贴板内容变了", u"The clipboard content changed"),
                    text(u"重新复制这个工作包后再粘贴。", u"Copy this work bundle again before pasting."),
                    QStringLiteral("doc.on.clipboard.fill"),
                    Orange,
                    {QStringLiteral("OrvelMotion_adjustBadge"), QStringLiteral("OrvelMotion_failed")},
                    text(u"岚序提醒你剪贴板内容已变更", u"Pemble says the clipboard content has changed")};
        case Kind::bundle:
            return {text(u"一起检查这个工作包吧", u"Let us review this work bundle"),
                    text(u"截图、录音和文字说明都可以修改。",
                         u"You can adjust screenshots, audio, and written instructions."),
                    QStringLiteral("checklist"),
                    Blue,
                    {QStringLiteral("OrvelMotion_inspectFolder"), QStringLiteral("OrvelMotion_breathing")},
                    text(u"岚序正在查看当前工作包", u"Pemble is reviewing the current bundle")};
    }
    Q_UNREACHABLE();
}
