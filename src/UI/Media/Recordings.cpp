#include "UI/Media/Recordings.h"

#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Media/RecordingNames.h"

using namespace Qt::StringLiterals;
using TaskRecordingNaming::Role;

namespace {

QString recordingSourceText(const VantleBundleMediaItem& item) {
    const auto role = TaskRecordingNaming::recordingRole(item.assetKind, item.provenance);
    if (!role) return AppText::bilingual(u"录音素材", u"Audio material");
    return role == Role::original ? AppText::bilingual(u"原始录音", u"Original recording")
                                  : AppText::bilingual(u"用户补充录音", u"User-supplied recording");
}

/// -1 when it is not known.
qint64 durationOf(const VantleBundleMediaItem& item) {
    return item.duration.kind == VantleBundleMediaDuration::Kind::measured ? item.duration.milliseconds : -1;
}

}  // namespace

void Recordings::setViewModel(TaskBundleDetailViewModel* viewModel) {
    viewModel_ = viewModel;
    connect(viewModel, &TaskBundleDetailViewModel::inspectionChanged, this, &Recordings::refresh);
    connect(viewModel->changes(), &TaskBundleChanges::draftChanged, this, &Recordings::refresh);
    refresh();
}

void Recordings::refresh() {
    std::vector<Row> rows;
    if (viewModel_->inspection()) {
        const VantleBundleInspection& inspection = *viewModel_->inspection();
        const VantleBundleDraft* const draft = viewModel_->changes()->draft();
        const auto paths = RecordingNames::recordingDisplayPaths(inspection, draft, viewModel_->task().title);
        for (const VantleBundleMediaItem& item : RecordingNames::sourceAudioItems(inspection)) {
            rows.push_back({QUuid::createUuidV5(QUuid(), item.id),
                            QVariantMap{
                                {u"id"_s, item.id},
                                {u"words"_s, RecordingNames::wordsOf(draft ? draft->wordsIn(item.id)
                                                                           : inspection.wordsIn(item.id))},
                                {u"name"_s, RecordingNames::displayName(paths, item.id, item.relativePath)},
                                {u"origin"_s, recordingSourceText(item)},
                                {u"size"_s, AppText::fileSize(item.byteSize)},
                                {u"duration"_s, durationOf(item)},
                                {u"source"_s, QVariant::fromValue(MediaSource::asset(*viewModel_, item.id))},
                            }});
        }
    }
    show(rows);
}
