#include "UI/Media/Supplements.h"

#include "Bundle/Inspection/PictureReader.h"
#include "Core/Text/AppText.h"
#include "Style/ScreenReader.h"
#include "UI/Media/ChangeDraft.h"
#include "UI/Media/NewMediaFile.h"
#include "UI/Media/RecordingNames.h"

#include <algorithm>

using namespace Qt::StringLiterals;

void Supplements::setViewModel(TaskBundleDetailViewModel* viewModel) {
    viewModel_ = viewModel;
    connect(viewModel->changes(), &TaskBundleChanges::draftChanged, this, &Supplements::refresh);
    refresh();
}

QString Supplements::pictureFileNames() { return ::pictureFileNames() + u" *.heic *.heif"_s; }

void Supplements::refresh() {
    std::vector<Row> rows;
    if (const VantleBundleDraft* const draft = viewModel_->changes()->draft()) {
        const auto paths = RecordingNames::recordingDisplayPaths(draft->source(), draft, viewModel_->task().title);
        int ownPictures = 0;
        for (const VantleBundleSupplement& supplement : draft->supplements()) {
            const bool isAudio = supplement.kind == VantleBundleSupplementKind::audio;
            const bool isOwn = isNewMediaFile(supplement.originalFileName);
            const QString file = supplement.originalFileName;
            const QString pictureName =
                isOwn && !isAudio ? AppText::bilingual(u"屏幕截图 %1", u"Screenshot %1", {++ownPictures}) : file;
            rows.push_back({QUuid::createUuidV5(QUuid(), supplement.id),
                            QVariantMap{
                                {u"id"_s, supplement.id},
                                {u"isAudio"_s, isAudio},
                                {u"name"_s, RecordingNames::displayName(paths, supplement.id, pictureName)},
                                // In the bundle, a sound is named after the task.
                                {u"importedAs"_s, isAudio && !isOwn ? file : QString()},
                                {u"words"_s, RecordingNames::wordsOf(supplement.transcript)},
                                {u"mayBeFromLoudspeakers"_s, supplement.mayBeFromLoudspeakers},
                                {u"source"_s, QVariant::fromValue(MediaSource::file(supplement.sourcePath))},
                            }});
        }
    }
    show(rows);
}

void Supplements::importScreenshots(const QStringList& paths) {
    viewModel_->changes()->importSupplements(paths, VantleBundleSupplementKind::screenshot);
}

void Supplements::importAudio(const QStringList& paths) {
    viewModel_->changes()->importSupplements(paths, VantleBundleSupplementKind::audio);
}

void Supplements::removeSupplement(const QString& id) {
    const VantleBundleDraft* const draft = viewModel_->changes()->draft();
    if (!draft || !std::ranges::count(draft->supplements(), id, &VantleBundleSupplement::id)) return;
    const auto remove = [&](VantleBundleDraft& changed) { changed.removeSupplement(id); };
    if (!changeDraftOrTell(*viewModel_->changes(), remove)) return;
    ScreenReader::say(AppText::bilingual(u"已取消加入。", u"It will not be added."));
    if (rows().empty()) Q_EMIT lastRemoved();
}
