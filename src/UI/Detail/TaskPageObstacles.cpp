#include "UI/Detail/TaskPageObstacles.h"

#include "Core/Text/AppText.h"

#include <algorithm>

namespace {

struct Obstacle {
    bool isThere;
    QString reason;
};

/// The reason that the user should hear first.
QString firstOf(std::initializer_list<Obstacle> obstacles) {
    const auto* const first = std::ranges::find_if(obstacles, &Obstacle::isThere);
    return first == obstacles.end() ? QString() : first->reason;
}

}  // namespace

TaskPageObstacles TaskPageObstacles::of(const TaskPageState& page) {
    const Obstacle saving{page.isSaving || page.isSavingRevision || page.isBeingReplaced,
                          AppText::bilingual(u"正在保存改动。", u"Your changes are being saved.")};
    const Obstacle organizing{page.isOrganizing,
                              AppText::bilingual(u"AI 正在整理这项任务，完成后就可以修改。",
                                                 u"AI is organizing this task. You can change it when that is done.")};
    const Obstacle earlier{
        page.hasEarlierChanges,
        AppText::bilingual(u"请先在页面上方继续或放弃上次的改动。",
                           u"Continue or discard your earlier changes at the top of the page first.")};
    const Obstacle unavailable{!page.canAddSupplements, AppText::bilingual(u"这个工作包不能添加材料。",
                                                                           u"Nothing can be added to this bundle.")};
    const Obstacle recording{page.isRecording, AppText::bilingual(u"请先结束录制。", u"Finish the recording first.")};
    const Obstacle packaging{
        page.isPackaging,
        AppText::bilingual(u"另一段录制正在整理成工作包，完成后就能保存。改动会一直保留。",
                           u"Another recording is becoming a work bundle. You can save when that is done; your changes "
                           u"are kept until then.")};
    const Obstacle narration{page.isRecordingNarration,
                             AppText::bilingual(u"请先结束加录。", u"Finish recording your note first.")};
    const Obstacle camera{page.isCapturingScreenshot,
                          AppText::bilingual(u"正在截图。", u"A screenshot is being taken.")};
    const Obstacle readOnly{!page.readOnlyReason.isEmpty(), page.readOnlyReason};
    const Obstacle unsaved{page.hasUnsavedChanges,
                           AppText::bilingual(u"请先保存或放弃改动。", u"Save or discard your changes first.")};
    const Obstacle unchanged{!page.hasUnsavedChanges,
                             AppText::bilingual(u"没有未保存的改动。", u"There is nothing to save.")};
    const Obstacle noTask{!page.hasTaskDocument || !page.canEditTexts,
                          AppText::bilingual(u"这个工作包不能用 AI 整理。", u"AI can't organize this bundle.")};
    const Obstacle wordless{!page.missingWords.isEmpty(), page.missingWords};
    const Obstacle busy{!page.canChangeLibrary,
                        AppText::bilingual(u"当前工作完成后就可以继续。", u"Available when the current work is done.")};

    const auto after = [](const QString& general, std::initializer_list<Obstacle> others) {
        return general.isEmpty() ? firstOf(others) : general;
    };
    const QString change = firstOf({readOnly, saving, organizing, earlier});
    const QString addition = after(change, {unavailable});
    return {
        .writing = firstOf({readOnly, organizing, earlier}),
        .change = change,
        .addition = addition,
        .narration = after(addition, {camera}),
        .screenshot = after(addition, {camera, narration, recording, packaging}),
        .saving = after(change, {unchanged, {!page.textProblem.isEmpty(), page.textProblem}, packaging}),
        .discarding = firstOf({saving, organizing}),
        .upgrade = after(change, {unsaved, {!page.needsUpgrade, unchanged.reason}, packaging}),
        .organizing = after(change, {noTask, wordless, unsaved, busy}),
        .renaming = firstOf({readOnly, saving, organizing, unsaved, busy}),
    };
}
