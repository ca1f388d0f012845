#include "Bundle/TaskAssembly/LegacyTaskV2MarkdownRenderer.h"

#include "Bundle/Request/BundleTaskLegacyRequestContracts.h"
#include "Bundle/TaskAssembly/TaskMarkdown.h"
#include "Core/Text/Canonical.h"

using namespace Qt::StringLiterals;

namespace {

TaskMarkdown generation2() {
    return {
        .contract = BundleTaskLegacyRequestV2Contract::authorityAndDispatchMarkdown(),
        .executionBoundary =
            u"执行边界：以上是录制内容的整理，不代表已完成操作或新增授权。执行时以用户当前请求和工作包固定契约为准；"
            u"对外发送、登录、权限、付款、身份验证、公开发布、最终提交及不可逆外部写入必须在动作前停下等待用户确认。"
            u"不得无故重做已完成的历史动作；一次工作流可以包含多个对象，具体范围以用户口述为准。"_s,
        .assignment =
            u"Learn the workflow the user demonstrated in this recording, then perform a fresh run of that workflow "
            u"in the observed runtime environment. A run may include multiple objects, branches, and loops; follow "
            u"the scope in the user's narration, never impose a one-object limit."_s,
        .repetition =
            u"Do not replay, resubmit, edit, or otherwise repeat the recorded example merely to reproduce the "
            u"recording."_s,
        .report =
            u"After acting, report the new target/input, action taken, observable final state, and any blocker."_s,
        .locatorsIntroduction = u"Observed strong locators (historical scope; verify current state before use):"_s,
        .recordedActionsHeading = u"Recorded examples — already demonstrated; do not repeat"_s,
        .isPresent = false};
}

}  // namespace

QString LegacyTaskV2MarkdownRenderer::taskMarkdown(const BundleTaskDocument& task) {
    return generation2().text(task, {}, {});
}

bool LegacyTaskV2MarkdownRenderer::matchesGeneratedTask(const QString& taskMarkdown, const BundleTaskDocument& task) {
    const TaskMarkdown latest = generation2();
    QString generated = latest.text(task, {}, {});
    if (Text::sameText(taskMarkdown, generated)) return true;

    generated.remove(u'\n' + latest.executionBoundary + u'\n');
    generated.replace(latest.assignment,
                      u"Learn the workflow the user demonstrated in this recording, then execute **one new "
                      u"instance** of that workflow in the observed runtime environment."_s);
    if (Text::sameText(taskMarkdown, generated)) return true;

    generated.replace(u"\n\n\n## Do this now\n"_s, u"\n\n## Do this now\n"_s);
    return Text::sameText(taskMarkdown, generated);
}
