#include "UI/Detail/PackagingStatus.h"

#include "Bundle/TaskRecordingNaming.h"
#include "Core/Files/Paths.h"
#include "Core/Text/AppText.h"
#include "Core/Text/ValueTexts.h"
#include "UI/Library/BackgroundJobStatus.h"
#include "UI/Media/MediaSource.h"

using namespace Qt::StringLiterals;
using Phase = BackgroundWorkJob::Phase;

namespace {

QVariantMap withSource(const CapturedAsset& asset, const QString& key, const QVariant& value) {
    return {{u"source"_s, QVariant::fromValue(MediaSource::file(asset.sourcePath))}, {key, value}};
}

QVariantList screenshotsIn(const std::vector<CapturedAsset>& assets) {
    QVariantList screenshots;
    for (const CapturedAsset& asset : assets) {
        if (!asset.mimeType.startsWith(u"image/")) continue;
        screenshots.push_back(
            withSource(asset, u"capturedAt"_s, asset.capturedAtMs ? QVariant(*asset.capturedAtMs) : QVariant()));
    }
    return screenshots;
}

QVariantList recordingsIn(const std::vector<CapturedAsset>& assets, const QString& title) {
    QVariantList recordings;
    for (const CapturedAsset& asset : assets) {
        if (!asset.mimeType.startsWith(u"audio/")) continue;
        const QString name =
            TaskRecordingNaming::fileName(title, Paths::fileName(asset.sourcePath), int(recordings.size()) + 1,
                                          TaskRecordingNaming::Role::original, AppText::usesChinese());
        recordings.push_back(withSource(asset, u"name"_s, name));
    }
    return recordings;
}

}  // namespace

PackagingStatus PackagingStatus::of(const InitialWorkBundlePreview& recording, const BackgroundWorkJob* job,
                                    const QString& message, double progress) {
    PackagingStatus status{.id = recording.id,
                           .title = recording.title,
                           .date = AppText::day(recording.startedAt),
                           .length = AppText::formatDuration(recording.durationMs),
                           .screenshots = screenshotsIn(recording.assets),
                           .recordings = recordingsIn(recording.assets, recording.title)};
    if (!job) return status;
    const bool isInHand = ::isActive(job->phase) && job->phase != Phase::queued;
    status.isActive = ::isActive(job->phase);
    status.isTranscribing = job->phase == Phase::transcribing;
    status.isFailed = job->phase == Phase::failed;
    status.canKeepMaterials = job->phase == Phase::paused || waitsInVain(*job);
    status.canResume = status.isFailed || status.canKeepMaterials;
    status.progress = isInHand ? progress : 0;
    status.message = isInHand ? message : job->errorMessage.value_or(QString());
    if (status.message.isEmpty()) status.message = ::title(*job);
    return status;
}
