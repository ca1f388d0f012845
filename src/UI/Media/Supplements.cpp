#include "UI/Media/Supplements.h"

#include "Bundle/Inspection/PictureReader.h"
#include "UI/Media/ChangeDraft.h"
#include "UI/Media/NewMediaFile.h"
#include "UI/Media/RecordingNames.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// In the bundle it is named after the task: the user knows it by the name of the file.
bool isImportedSound(const VantleBundleSupplement& supplement) {
    return supplement.kind == VantleBundleSupplementKind::audio && !isNewMediaFile(supplement.originalFileName);
}

}  // namespace

void Supplements::setViewModel(TaskBundleDetailViewModel* viewModel) {
    viewModel_ = viewModel;
    connect(viewModel->changes(), &TaskBundleChanges::draftChanged, this, &Supplements::refresh);
    refresh();
}

QString Supplements::pictureFileNames() { return ::pictureFileNames(); }

void Supplements::refresh() {
    std::vector<Row> rows;
    if (const VantleBundleDraft* const draft = viewModel_->changes()->draft()) {
        const auto paths = RecordingNames::recordingDisplayPaths(draft->source(), draft, viewModel_->task().title);
        for (const VantleBundleSupplement& supplement : draft->supplements()) {
            rows.push_back(
                {QUuid::createUuidV5(QUuid(), supplement.id),
                 QVariantMap{
                     {u"id"_s, supplement.id},
                     {u"isAudio"_s, supplement.kind == VantleBundleSupplementKind::audio},
                     {u"name"_s, RecordingNames::displayName(paths, supplement.id, supplement.originalFileName)},
                     {u"originalName"_s, supplement.originalFileName},
                     {u"importedAs"_s, isImportedSound(supplement) ? supplement.originalFileName : QString()},
                     {u"transcript"_s, supplement.transcript ? supplement.transcript->words : QString()},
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
    changeDraftOrTell(*viewModel_->changes(), [&](VantleBundleDraft& changed) { changed.removeSupplement(id); });
}
