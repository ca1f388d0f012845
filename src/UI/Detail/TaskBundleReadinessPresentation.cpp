#include "UI/Detail/TaskBundleReadinessPresentation.h"

#include "Core/Text/AppText.h"

using namespace Qt::StringLiterals;
using Issue = TaskBundlePresentedReadinessIssue;

namespace {

/// The stored summaries are Chinese.
QString summaryOf(const QString& code, const QString& chinese) {
    const QStringView english =
        code == "NO_FINAL_NARRATION"_L1
            ? u"No usable explanation: the goal and requirements of this work are not known yet."
        : code == "NO_DETERMINISTIC_INTENT_EXCERPT"_L1 ? u"The explanation does not state a clear goal yet."
        : code == "NO_OBSERVED_WORKFLOW"_L1            ? u"No reusable steps were recorded."
                                                       : u"Some information that an agent needs is still missing.";
    return AppText::bilingual(chinese, english);
}

}  // namespace

Issue Issue::of(const VantleSinglePasteContentReadiness::Issue& issue) {
    const QString code = issue.code.toUpper();
    const bool isAboutTask = code == "NO_FINAL_NARRATION"_L1 || code == "NO_DETERMINISTIC_INTENT_EXCERPT"_L1;
    return {.summary = summaryOf(code, issue.summary),
            .repairTarget = code == "NO_OBSERVED_WORKFLOW"_L1 ? Issue::RepairTarget::workflow
                            : isAboutTask                     ? Issue::RepairTarget::taskInstruction
                                                              : Issue::RepairTarget::none};
}

TaskBundleReadinessPresentation TaskBundleReadinessPresentation::of(const VantleTaskRecord& task,
                                                                    const VantleClipboardDeliveryState& delivery) {
    using Kind = VantleClipboardDeliveryState::Kind;
    if (task.titleOrigin == VantleTaskTitleOrigin::automatic) {
        return {.title = AppText::bilingual(u"先给这项工作取个名字", u"Name this workflow first"),
                .message = AppText::bilingual(
                    u"有了明确名称，以后才容易找到和复用。命名会生成内外一致的新版本。",
                    u"A clear name makes this workflow easier to find and reuse. Naming creates a new version whose "
                    u"inside and outside titles match."),
                .symbol = u"pencil.circle.fill"_s,
                .needsName = true};
    }
    if (delivery.taskID != task.id) return {};
    switch (delivery.kind) {
        case Kind::upgradeRequired:
            if (delivery.detail.isEmpty()) {
                return {.title = delivery.obstacle(),
                        .message = AppText::bilingual(
                            u"其中可能藏有这里看不到的指示。请先保存为你自己的版本：AI "
                            u"读到的就是你看到的内容。原工作包会保留。",
                            u"It may hold instructions that you can't see here. Save a version of your own first: then "
                            u"AI is told just what you see. The original bundle is kept."),
                        .symbol = u"arrow.up.doc.fill"_s,
                        .needsUpgrade = true,
                        .isFromElsewhere = true};
            }
            return {
                .title = delivery.obstacle(),
                .message = AppText::bilingual(
                    u"升级后将按具体任务决定新建、修改、续做或批量处理，不再默认“完成一个新的”。原工作包和原始内容都会"
                    u"保留。",
                    u"Upgrading lets the task determine creation, modification, continuation, or batch work. It no "
                    u"longer assumes a new instance. The original bundle and source content remain preserved."),
                .symbol = u"arrow.up.doc.fill"_s,
                .needsUpgrade = true};
        case Kind::contentNotReady: {
            TaskBundleReadinessPresentation presentation{
                .title = AppText::bilingual(u"工作包还不完整", u"The work bundle is still incomplete"),
                .message = delivery.obstacle(),
                .symbol = u"exclamationmark.triangle.fill"_s};
            if (delivery.readiness) {
                for (const auto& issue : delivery.readiness->issues)
                    presentation.issues.append(QVariant::fromValue(Issue::of(issue)));
            }
            return presentation;
        }
        case Kind::sourceChanged:
            return {.title = AppText::bilingual(u"工作包文件已变化", u"The work bundle changed"),
                    .message = AppText::bilingual(u"重新打开并检查当前文件后再交付。",
                                                  u"Reopen and check the current file before handing it off."),
                    .symbol = u"exclamationmark.triangle.fill"_s,
                    .needsAnotherLook = true};
        case Kind::failed:
            return {.title = VantleClipboardDeliveryState::cannotBeHandedOver(),
                    .message = delivery.obstacle(),
                    .symbol = u"xmark.octagon.fill"_s,
                    .isFailure = true};
        default:
            return {};
    }
}
