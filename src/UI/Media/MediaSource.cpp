#include "UI/Media/MediaSource.h"

#include "Core/Files/FileError.h"

namespace {

/// Enough for a card on a display with two pixels for each point.
constexpr int thumbnailSize = 480;

}  // namespace

MediaSource MediaSource::asset(TaskBundleDetailViewModel& viewModel, const QString& id) {
    try {
        return {.assetID = id, .bundle = viewModel.session(), .cache = viewModel.cache()};
    } catch (const FileError& error) {
        viewModel.changes()->setMediaErrorMessage(error.messageAbout(viewModel.title()));
        return {};
    }
}

QString MediaSource::original(const StopCheck& check) const {
    return bundle ? bundle->materializeOriginal(assetID, cache->path() + QStringLiteral("/originals"), check) : path;
}

QString MediaSource::picture(int maximumPixelSize, const StopCheck& check) const {
    if (!bundle || maximumPixelSize > thumbnailSize) return original(check);
    return bundle->materializeThumbnail(assetID, thumbnailSize, cache->path(), check);
}
