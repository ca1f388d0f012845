#include "UI/Companion/OrvelCompanionPresentation.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

#include <algorithm>

using Phase = OrvelCompanionPhase;

namespace {

OrvelCompanionContent saying(Phase phase, const QString& title, const QString& message) {
    OrvelCompanionContent content;
    content.phase = phase;
    content.title = title;
    content.message = message;
    content.arrangeWorkTitle = AppText::start();
    content.arrangeWorkSystemImage = QStringLiteral("tray.full.fill");
    content.edgeActionTitle = AppText::stop();
    content.edgeActionSystemImage = QStringLiteral("stop.circle.fill");
    content.isArrangeWorkEnabled = content.isEdgeActionEnabled = true;
    content.isFolderEnabled = content.isBadgeEnabled = true;
    return content;
}

void disableObjects(OrvelCompanionContent& content) { content.isFolderEnabled = content.isBadgeEnabled = false; }

OrvelCompanionContent starting() {
    auto content = saying(Phase::preparing, AppText::bilingual(u"我先收拾一下桌面…", u"Let me get my desk ready…"),
                          AppText::bilingual(u"马上就好。", u"I will be ready in a moment."));
    content.isArrangeWorkEnabled = false;
    return content;
}

OrvelCompanionContent awaitingTaskName() {
    auto content = saying(Phase::organizing, AppText::bilingual(u"给这项工作取个名字吧", u"Give this workflow a name"),
                          AppText::bilingual(u"取好名字，我再把它装进工作包。",
                                             u"Once it has a name, I will pack it into a work bundle."));
    content.edgeStatusText = content.arrangeWorkTitle = AppText::bilingual(u"等待命名", u"Waiting for a name");
    content.edgeActionTitle = content.title;
    content.arrangeWorkSystemImage = content.edgeActionSystemImage = QStringLiteral("pencil");
    content.isArrangeWorkEnabled = false;
    disableObjects(content);
    return content;
}

OrvelCompanionContent packaging(double progress) {
    auto content = saying(
        Phase::organizing, AppText::bilingual(u"我在整理工作包", u"I am organizing the work bundle"),
        AppText::bilingual(u"材料还在归档，先别关掉我。", u"I am still filing the material. Please keep me open."));
    content.arrangeWorkTitle = AppText::packaging();
    content.edgeStatusText = content.edgeActionTitle = AppText::bilingual(u"整理中", u"Organizing");
    content.arrangeWorkSystemImage = content.edgeActionSystemImage = QStringLiteral("shippingbox.fill");
    content.progress = std::clamp(progress, 0.0, 1.0);
    content.isArrangeWorkEnabled = content.isEdgeActionEnabled = false;
    disableObjects(content);
    return content;
}

OrvelCompanionContent preparing() {
    auto content = saying(Phase::preparing, AppText::bilingual(u"我先检查一下…", u"Let me check everything…"),
                          AppText::bilingual(u"确认能把现场记完整。", u"I am making sure I can capture the context."));
    content.arrangeWorkTitle = AppText::bilingual(u"正在准备", u"Preparing");
    content.arrangeWorkSystemImage = QStringLiteral("ellipsis.circle.fill");
    content.isArrangeWorkEnabled = false;
    return content;
}

OrvelCompanionContent recording(qint64 elapsedMilliseconds) {
    const QString time = AppText::minutesAndSeconds(elapsedMilliseconds);
    auto content =
        saying(Phase::recording, AppText::bilingual(u"我在边上认真记 · %1", u"Taking careful notes · %1", {time}),
               AppText::bilingual(u"点开工牌可以结束并打包。", u"Open the badge when you are ready to finish."));
    content.arrangeWorkTitle = AppText::stop();
    content.arrangeWorkSystemImage = content.edgeActionSystemImage = QStringLiteral("stop.fill");
    content.edgeStatusText = time;
    disableObjects(content);
    return content;
}

OrvelCompanionContent telling(const OrvelCompanionPresentation::Message& notice) {
    auto content = saying(Phase::failed, notice.title, notice.text);
    content.arrangeWorkSystemImage = QStringLiteral("arrow.clockwise");
    content.bubbleID = notice.id;
    content.allowsDesktopBubble = notice.showsDesktopBubble;
    return content;
}

OrvelCompanionContent completed(const QUuid& completion) {
    auto content =
        saying(Phase::completed, AppText::bilingual(u"工作包整理好了", u"The work bundle is ready"),
               AppText::bilingual(u"点我手里的文件夹就能查看。", u"Click the folder in my hands to review it."));
    content.bubbleID = completion;
    return content;
}

OrvelCompanionContent resting(int missingPermissions) {
    const QString badgeName = localizedBadgeName(AppText::currentPersona());
    auto content = missingPermissions == 0
                       ? saying(Phase::ready, badgeName,
                                AppText::bilingual(u"文件夹安排工作，工牌用来认识我。",
                                                   u"Use the folder to assign work and the badge to meet me."))
                       : saying(Phase::needsSetup,
                                AppText::bilingual(u"工牌还差 %1 项设置",
                                                   missingPermissions == 1 ? u"My badge needs 1 more setup item"
                                                                           : u"My badge needs %1 more setup items",
                                                   {missingPermissions}),
                                AppText::bilingual(u"点提示进入必要设置；工牌仍用于认识岚序。",
                                                   u"Open the prompt for required setup; the badge still introduces "
                                                   u"Pemble."));
    content.badgeText = badgeName;
    return content;
}

}  // namespace

OrvelCompanionContent OrvelCompanionPresentation::content() const {
    if (!hasResolvedInitialPresentation) return starting();
    if (isAwaitingTaskName) return awaitingTaskName();
    if (isPackaging) return packaging(packagingProgress);
    if (isPreparing) return preparing();
    if (isRecording) return recording(elapsedMilliseconds);
    if (notice) return telling(*notice);
    if (!completion.isNull()) return completed(completion);
    return resting(missingPermissions);
}
