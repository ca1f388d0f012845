#include "UI/Media/ScreenshotPreviews.h"

#include "Bundle/Inspection/PictureReader.h"
#include "Core/Async/Background.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Media/KeyFrames.h"

using namespace Qt::StringLiterals;

namespace {

QString keyStepTitle() { return AppText::bilingual(u"关键步骤截图", u"Key-step Screenshot"); }

}  // namespace

ScreenshotPreviews::Candidates ScreenshotPreviews::makePreviewCandidates(TaskBundleDetailViewModel& viewModel) {
    Candidates candidates;
    if (viewModel.inspection()) {
        const QString title = keyStepTitle();
        for (const VantleBundleMediaItem& item : KeyFrames::allKeyFrames(*viewModel.inspection())) {
            candidates.push_back({u"archived:"_s + item.id, title, item.capturedAtMs,
                                  MediaSource::asset(viewModel, item.id), false, item.id});
        }
    }
    if (const VantleBundleDraft* const draft = viewModel.changes()->draft()) {
        const QString title = AppText::bilingual(u"新增截图预览", u"Added Screenshot Preview");
        for (const VantleBundleSupplement& supplement : draft->supplements()) {
            if (supplement.kind != VantleBundleSupplementKind::screenshot) continue;
            candidates.push_back(
                {u"supplement:"_s + supplement.id, title, {}, MediaSource::file(supplement.sourcePath), true});
        }
    }
    return candidates;
}

void ScreenshotPreviews::openKeyFrame(TaskBundleDetailViewModel* viewModel, const QString& assetID) {
    open(makePreviewCandidates(*viewModel), u"archived:"_s + assetID,
         AppText::bilingual(
             u"这张关键步骤截图无法放大查看，原工作包没有改变。",
             u"This key-step screenshot could not be opened at full size. The original bundle is unchanged."));
}

void ScreenshotPreviews::openSupplement(TaskBundleDetailViewModel* viewModel, const QString& id) {
    open(makePreviewCandidates(*viewModel), u"supplement:"_s + id,
         AppText::bilingual(u"这张新增截图暂时无法打开，请确认原文件仍在本机。",
                            u"This added screenshot cannot be opened. Confirm the source file is still on this Mac."));
}

void ScreenshotPreviews::openRecorded(const QVariantList& pictures, int index) {
    const QString title = keyStepTitle();
    Candidates candidates;
    for (const QVariant& picture : pictures) {
        const QVariantMap values = picture.toMap();
        const QVariant capturedAt = values[u"capturedAt"_s];
        const QString place = QString::number(candidates.size());
        candidates.push_back({place, title,
                              capturedAt.isValid() ? std::optional(capturedAt.toLongLong()) : std::nullopt,
                              values[u"source"_s].value<MediaSource>(), false, place});
    }
    open(std::move(candidates), QString::number(index), {});
}

void ScreenshotPreviews::open(Candidates candidates, const QString& navigationID, const QString& failure) {
    const auto wanted =
        std::ranges::find(candidates, navigationID, &TaskBundleScreenshotPreviewCandidate::navigationID);
    if (wanted == candidates.end()) return;
    const auto index = std::size_t(wanted - candidates.begin());
    closePreview();
    candidates_ = std::move(candidates);
    start(index, failure);
}

void ScreenshotPreviews::navigatePreview(int offset) {
    if (!canShow(offset)) return;
    start(shown_->index + std::size_t(offset),
          AppText::bilingual(u"下一张截图暂时无法打开，仍停留在当前图片。",
                             u"The adjacent screenshot could not be opened. The current image remains visible."));
}

void ScreenshotPreviews::start(std::size_t index, const QString& failure) {
    isNavigating_ = true;
    Q_EMIT changed();
    work_.start(show(index, failure));
}

Async<> ScreenshotPreviews::show(std::size_t index, QString failure) {
    const auto fetch = [candidate = candidates_[index]](const std::stop_token& stop) {
        const QString path = candidate.source.original(stop);
        if (candidate.isFromUser && readPicture(path).isNull()) throw Error(path);
        return path;
    };
    auto path = co_await inBackground(fetch).result();
    isNavigating_ = false;
    if (!path.error()) shown_ = Shown{index, path.take()};
    Q_EMIT changed();
    if (path.error()) Q_EMIT failed(failure);
}

void ScreenshotPreviews::closePreview() {
    work_.endAll();
    candidates_.clear();
    shown_.reset();
    isNavigating_ = false;
    Q_EMIT changed();
}

QString ScreenshotPreviews::shownID() const { return shown_ ? candidates_[shown_->index].id : QString(); }

QString ScreenshotPreviews::position() const {
    if (!shown_) return {};
    return AppText::bilingual(u"第 %1 / %2 张", u"%1 of %2", {shown_->index + 1, candidates_.size()});
}

QString ScreenshotPreviews::captureTime() const {
    const auto time = shown_ ? candidates_[shown_->index].capturedAtMilliseconds : std::nullopt;
    if (!time) return {};
    return AppText::bilingual(u"会话开始后 %1", u"%1 after the session began", {AppText::formatDuration(*time)});
}

bool ScreenshotPreviews::canShow(int offset) const {
    if (!shown_ || isNavigating_) return false;
    const auto target = std::ptrdiff_t(shown_->index) + offset;
    return target >= 0 && target < std::ptrdiff_t(candidates_.size());
}
