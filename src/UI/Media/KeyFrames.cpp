#include "UI/Media/KeyFrames.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "Style/ScreenReader.h"
#include "UI/Media/ChangeDraft.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

using Items = KeyFrames::Items;

/// In the order of the plan, each once. Those that it names and the bundle lacks are left out.
Items planned(const AgentVisualEvidencePlan& plan, const Items& present) {
    std::map<QString, const VantleBundleMediaItem*> missing;
    for (const VantleBundleMediaItem& item : present) missing.emplace(item.id, &item);
    Items result;
    for (const AgentVisualFrameManifestEntry& entry : plan.frameManifestEntries) {
        if (const auto found = missing.extract(entry.assetID)) result.push_back(*found.mapped());
    }
    return result;
}

bool isKeyFrame(const VantleBundleMediaItem& item) {
    return item.assetKind.contains(u"keyframe", Qt::CaseInsensitive) ||
           item.relativePath.contains(u"/keyframes/", Qt::CaseInsensitive);
}

/// The windows in which the planned screenshots were taken, by the ids of these. A title says more than a program.
std::map<QString, QString> windowsOf(const VantleBundleInspection& bundle) {
    std::map<QString, QString> names;
    for (const ContextSnapshot& context :
         bundle.contextDocument ? bundle.contextDocument->observedContexts : bundle.manifest.contexts) {
        names.emplace(context.id, context.windowTitle.value_or(context.applicationName.value_or(QString())));
    }
    std::map<QString, QString> windows;
    if (!bundle.visualEvidencePlan) return windows;
    for (const AgentVisualFrameManifestEntry& entry : bundle.visualEvidencePlan->frameManifestEntries) {
        if (entry.contextRef) windows.emplace(entry.assetID, names[*entry.contextRef]);
    }
    return windows;
}

QUuid rowOf(const QString& assetID) { return QUuid::createUuidV5(QUuid(), assetID); }

}  // namespace

QString KeyFrame::description() const {
    const QString step =
        capturedAtMs
            ? AppText::bilingual(u"第 %1 个关键步骤，会话开始后 %2", u"Key step %1, %2 after the session began",
                                 {sequenceNumber, AppText::formatDuration(*capturedAtMs)})
            : AppText::bilingual(u"第 %1 个关键步骤，时间未记录", u"Key step %1, time not recorded", {sequenceNumber});
    return window.isEmpty() ? step : AppText::bilingual(u"%1，%2", u"%1, %2", {step, window});
}

Items KeyFrames::allKeyFrames(const VantleBundleInspection& inspection) {
    Items present = inspection.screenshots();
    std::erase_if(present, [](const auto& item) { return item.status != AssetRecord::Status::present; });
    if (inspection.visualEvidencePlan) {
        if (Items result = planned(*inspection.visualEvidencePlan, present); !result.empty()) return result;
    }
    Items result;
    std::ranges::copy_if(present, std::back_inserter(result), isKeyFrame);
    return result.empty() ? present : result;
}

Items KeyFrames::representatives(const Items& all) {
    if (all.size() <= representativeKeyFrameLimit) return all;
    Items result;
    for (std::size_t place = 0; place < representativeKeyFrameLimit; ++place) {
        const double index = double(place) * double(all.size() - 1) / double(representativeKeyFrameLimit - 1);
        result.push_back(all[std::size_t(std::llround(index))]);
    }
    return result;
}

QString KeyFrames::summary(std::size_t all, std::size_t shown) {
    if (all == 0) return {};  // the page says so in place of the pictures
    if (shown == all) {
        return AppText::bilingual(u"正在查看全部 %1 个关键步骤",
                                  all == 1 ? u"Showing the only key step" : u"Showing all %1 key steps", {all});
    }
    return AppText::bilingual(u"显示 %2 个关键步骤中的 %1 个", u"Showing %1 of %2 key steps", {shown, all});
}

void KeyFrames::setViewModel(TaskBundleDetailViewModel* viewModel) {
    viewModel_ = viewModel;
    connect(viewModel, &TaskBundleDetailViewModel::inspectionChanged, this, &KeyFrames::read);
    connect(viewModel->changes(), &TaskBundleChanges::draftChanged, this, &KeyFrames::refresh);
    connect(viewModel->changes(), &TaskBundleChanges::discarded, this, [this] {
        lastRemovedScreenshotID_.clear();
        Q_EMIT changed();
    });
    read();
}

void KeyFrames::setShowsAllKeyFrames(bool showsAll) {
    showsAllKeyFrames_ = showsAll;
    refresh();
}

bool KeyFrames::canRemoveScreenshots() const {
    return viewModel_ && viewModel_->changes()->capability(VantleBundleCapability::removeScreenshot);
}

QString KeyFrames::keyFrameSummaryText() const { return summary(all_.size(), rows().size()); }

QString KeyFrames::othersInWindow() const {
    const int removed = indexOf(rowOf(lastRemovedScreenshotID_));
    if (removed < 0) return {};
    const QString window = rows()[std::size_t(removed)].content.value<KeyFrame>().window;
    const auto others = std::ranges::count_if(rows(), [&](const Row& row) {
        const KeyFrame frame = row.content.value<KeyFrame>();
        return frame.window == window && !frame.isRemoved;
    });
    if (window.isEmpty() || others == 0) return {};
    return AppText::bilingual(u"还有 %1 张截图来自同一个窗口。",
                              others == 1 ? u"%1 more picture was taken in the same window."
                                          : u"%1 more pictures were taken in the same window.",
                              {others});
}

void KeyFrames::read() {
    all_ = viewModel_->inspection() ? allKeyFrames(*viewModel_->inspection()) : Items();
    lastRemovedScreenshotID_.clear();
    refresh();
}

void KeyFrames::refresh() {
    const VantleBundleDraft* const draft = viewModel_->changes()->draft();
    std::vector<Row> rows;
    std::map<QString, QString> windows;
    if (viewModel_->inspection()) windows = windowsOf(*viewModel_->inspection());
    std::map<QString, int> numbers;
    for (const VantleBundleMediaItem& item : all_) numbers.emplace(item.id, int(numbers.size()) + 1);
    for (const VantleBundleMediaItem& item : showsAllKeyFrames_ ? all_ : representatives(all_)) {
        rows.push_back({rowOf(item.id), QVariant::fromValue(KeyFrame{
                                            .id = item.id,
                                            .sequenceNumber = numbers.at(item.id),
                                            .capturedAtMs = item.capturedAtMs,
                                            .window = windows[item.id],
                                            .source = MediaSource::asset(*viewModel_, item.id),
                                            .isRemoved = draft && draft->deletedScreenshotAssetIDs().contains(item.id),
                                        })});
    }
    show(rows);
    Q_EMIT changed();
}

int KeyFrames::placeOf(const QString& assetID) {
    const QUuid row = rowOf(assetID);
    if (indexOf(row) < 0) setShowsAllKeyFrames(true);
    return indexOf(row);
}

int KeyFrames::removedAmong(int first) const {
    const auto isRemoved = [](const Row& row) { return row.content.value<KeyFrame>().isRemoved; };
    return int(std::ranges::count_if(rows() | std::views::take(first), isRemoved));
}

void KeyFrames::markScreenshotRemoved(const QString& assetID) {
    const auto remove = [&](VantleBundleDraft& draft) { draft.markScreenshotDeleted(assetID); };
    if (!changeDraftOrTell(*viewModel_->changes(), remove)) return;
    lastRemovedScreenshotID_ = assetID;
    const bool areMoreShown = hasMore() && !showsAllKeyFrames_;
    setShowsAllKeyFrames(true);
    QStringList news{AppText::bilingual(u"新版本不保留这一步。按 Delete 撤销。",
                                        u"Removed from the new version. Press Delete to undo.")};
    if (areMoreShown) {
        news += AppText::bilingual(u"现在列出全部 %1 个关键步骤。", u"All %1 key steps are listed now.", {all_.size()});
    }
    ScreenReader::say(ScreenReader::sentences(news << othersInWindow()));
}

void KeyFrames::restoreScreenshot(const QString& assetID) {
    const auto restore = [&](VantleBundleDraft& draft) { draft.restoreScreenshot(assetID); };
    if (!changeDraftOrTell(*viewModel_->changes(), restore)) return;
    ScreenReader::say(AppText::bilingual(u"新版本保留这一步。", u"Kept in the new version."));
    if (lastRemovedScreenshotID_ != assetID) return;
    lastRemovedScreenshotID_.clear();
    Q_EMIT changed();
}
