#include "Bundle/Inspection/ArchiveDigest.h"

#include "Bundle/Archive/VantleBundleInspectionError.h"
#include "Core/Async/Background.h"
#include "Core/Files/VantleFileHash.h"

namespace {

QString digestOf(std::shared_ptr<const VantleArchiveIO> archive, const StopCheck& check) {
    QString digest = VantleFileHash::hexDigest(archive->file(), check);
    if (!archive->file().isUnwritten()) throw VantleBundleInspectionError::archiveChanged();
    return digest;
}

}  // namespace

ArchiveDigest::ArchiveDigest(std::shared_ptr<const VantleArchiveIO> archive) {
    const auto result = std::make_shared<std::promise<QString>>();
    value_ = result->get_future().share();
    // Closes the archive at the end: an open file keeps its room on the disk when the user deletes it.
    auto work = [result, archive = std::move(archive), check = StopCheck(stop_.get_token())]() mutable {
        try {
            result->set_value(digestOf(std::move(archive), check));
        } catch (...) {
            result->set_exception(std::current_exception());
        }
    };
    startInBackground(std::unique_ptr<QRunnable>(QRunnable::create(std::move(work))));
}
