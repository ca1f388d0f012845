#include "UI/Detail/TaskBundleMetrics.h"

#include "Core/Saturating.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"

#include <algorithm>

using namespace Qt::StringLiterals;
using Duration = VantleBundleMediaDuration::Kind;

namespace {

constexpr auto isPresent = [](const VantleBundleMediaItem& item) {
    return item.status == AssetRecord::Status::present;
};

TaskBundleMetric screenshots(const VantleBundleInspection& bundle, const VantleBundleDraft* draft, qint64 added) {
    const VantleBundleDraft::AssetIDs removed =
        draft ? draft->deletedScreenshotAssetIDs() : VantleBundleDraft::AssetIDs();
    // The others without a file look like one that is there, or were never meant for the agent.
    const auto missing = std::ranges::count_if(bundle.screenshots(), [](const VantleBundleMediaItem& item) {
        return item.status == AssetRecord::Status::missing || item.status == AssetRecord::Status::corrupt;
    });

    QStringList details;
    if (!removed.empty()) {
        details += AppText::bilingual(u"草稿移除 %1 张", u"%1 removed", {removed.size()});
    }
    if (added > 0) details += AppText::bilingual(u"待加入 %1 张", u"%1 to be added", {added});
    if (missing > 0) {
        details += AppText::bilingual(u"缺少 %1 张图像",
                                      missing == 1 ? u"%1 image is missing" : u"%1 images are missing", {missing});
    }
    return {.title = AppText::bilingual(u"截图", u"Screenshots"),
            .value = AppText::bilingual(u"%1 张", u"%1", {TaskBundleMetric::effectiveScreenshotCount(bundle, draft)}),
            .detail = details.join(u" · "_s),
            .symbol = u"photo.on.rectangle.angled"_s};
}

/// How long each recording lasts; nothing where that can't be told.
std::vector<std::optional<qint64>> recordingLengths(const VantleBundleInspection& bundle,
                                                    const std::vector<VantleBundleSupplement>& added) {
    std::vector<std::optional<qint64>> lengths;
    for (const VantleBundleMediaItem& item : bundle.audioItems()) {
        if (!isPresent(item)) continue;
        const bool isMeasured = item.duration.kind == Duration::measured;
        lengths.push_back(isMeasured ? std::optional(item.duration.milliseconds) : std::nullopt);
    }
    for (const VantleBundleSupplement& file : added) {
        if (file.kind == VantleBundleSupplementKind::audio) lengths.push_back(file.durationMs);
    }
    return lengths;
}

TaskBundleMetric audio(const std::vector<std::optional<qint64>>& lengths, qint64 added) {
    const auto count = std::ssize(lengths);
    const auto unmeasured = std::ranges::count(lengths, std::optional<qint64>());
    qint64 milliseconds = 0;
    for (const auto& length : lengths)
        milliseconds = saturatingAdd(milliseconds, std::max<qint64>(0, length.value_or(0)));

    QString value = AppText::bilingual(u"%1 段", count == 1 ? u"1 clip" : u"%1 clips", {count});
    if (unmeasured < count) {
        value += u" · "_s + AppText::formatDuration(milliseconds);
    } else if (count > 0) {
        value += AppText::bilingual(u" · 时长暂无法读取", u" · duration unavailable");
    }
    QStringList details;
    if (unmeasured > 0 && unmeasured < count) {
        details += AppText::bilingual(u"%1 段录音时长不可读",
                                      unmeasured == 1 ? u"%1 duration unavailable" : u"%1 durations unavailable",
                                      {unmeasured});
    }
    if (added > 0) details += AppText::bilingual(u"待加入 %1 段", u"%1 to be added", {added});
    return {.title = AppText::bilingual(u"录音", u"Audio"),
            .value = value,
            .detail = details.join(u" · "_s),
            .symbol = u"waveform"_s};
}

}  // namespace

qint64 TaskBundleMetric::effectiveScreenshotCount(const VantleBundleInspection& bundle,
                                                  const VantleBundleDraft* draft) {
    if (!draft) return bundle.presentScreenshotCount();
    const auto isKept = [&](const VantleBundleMediaItem& item) {
        return isPresent(item) && !draft->deletedScreenshotAssetIDs().contains(item.id);
    };
    return std::ranges::count_if(bundle.screenshots(), isKept) +
           std::ranges::count(draft->supplements(), VantleBundleSupplementKind::screenshot,
                              &VantleBundleSupplement::kind);
}

std::vector<TaskBundleMetric> TaskBundleMetric::of(const VantleBundleInspection& bundle,
                                                   const VantleBundleDraft* draft) {
    const auto added = [&](VantleBundleSupplementKind kind) -> qint64 {
        return draft ? std::ranges::count(draft->supplements(), kind, &VantleBundleSupplement::kind) : 0;
    };
    const auto length = bundle.manifest.session.durationMilliseconds();
    const bool hasMediaChanges =
        draft && (!draft->deletedScreenshotAssetIDs().empty() || !draft->supplements().empty());
    return {
        screenshots(bundle, draft, added(VantleBundleSupplementKind::screenshot)),
        audio(recordingLengths(bundle, draft ? draft->supplements() : std::vector<VantleBundleSupplement>()),
              added(VantleBundleSupplementKind::audio)),
        {.title = AppText::bilingual(u"会话时长", u"Session Duration"),
         .value = length ? AppText::formatDuration(*length) : AppText::bilingual(u"未记录", u"Not recorded"),
         .detail = {},
         .symbol = u"timer"_s},
        {.title = AppText::bilingual(u"工作包大小", u"Bundle Size"),
         .value = AppText::fileSize(bundle.archiveByteSize),
         .detail = hasMediaChanges ? AppText::bilingual(u"保存前", u"before saving") : QString(),
         .symbol = u"internaldrive"_s},
    };
}
